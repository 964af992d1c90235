// What the first screen waits for is on its way while the rest of the code still starts: the fonts,
// and the store that knows who is signed in.
import '../platform/secureStore'
import '../platform/fonts'
