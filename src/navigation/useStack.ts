import { useNavigation } from '@react-navigation/native'
import type { NativeStackNavigationProp } from '@react-navigation/native-stack'
import type { RouteParams } from './routes'

/** For screens that open others of their own kind: `push` lays one upon the other. */
export const useStack = () => useNavigation<NativeStackNavigationProp<RouteParams>>()
