import { useNavigation } from '@react-navigation/native'
import type { NativeStackNavigationProp } from '@react-navigation/native-stack'
import type { RouteParams } from './routes'

/** For screens that open another screen of the same type, which needs `push`. */
export const useStack = () => useNavigation<NativeStackNavigationProp<RouteParams>>()
