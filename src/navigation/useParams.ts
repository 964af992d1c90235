import { useRoute } from '@react-navigation/native'
import type { RouteParams, TabParams } from './routes'

type AllParams = RouteParams & TabParams

/** Returns the parameters of the current screen. They may be missing if a banner opened it. */
export const useParams = <Name extends keyof AllParams>(_screen: Name) =>
  useRoute().params as AllParams[Name]
