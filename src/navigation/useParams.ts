import { useRoute } from '@react-navigation/native'
import type { RouteParams, TabParams } from './routes'

type AllParams = RouteParams & TabParams

/** What the screen of that name was opened with. Banners may name one without what it needs. */
export const useParams = <Name extends keyof AllParams>(_screen: Name) =>
  useRoute().params as AllParams[Name]
