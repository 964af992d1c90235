// The first screen waits for who is signed in and whether the app is locked. A browser finds out while
// the rest of the code is still on its way, so this needs little of it.
import '../platform/useAppLock'
import { getToken } from '../api/sessionToken'

getToken().catch(() => {}) // the first real question tells
