// What the first screen waits for is on its way while the rest of the code still starts: the fonts,
// and who is signed in.
import { getToken } from '../api/sessionToken'
import '../platform/fonts'

getToken().catch(() => {}) // the first real question tells
