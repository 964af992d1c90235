// Reads the session token and the app lock while a browser is still loading the rest of the code. The
// first screen needs both. Import as little as possible here.
import '../platform/useAppLock'
import { getToken } from '../api/sessionToken'

getToken().catch(() => {}) // The first request reports the error.
