// Keep these together in one chunk. Separately, each would pull the hash functions into the main bundle.
export { isRouterCall, matchesArrival } from '../../workers/chains/arrival'
export { isAddress, isRecipient, recipientFamily, recipientIn } from './isAddress'
export { solanaSigners } from './solanaSigners'
export { readTronTransaction, tronAddressIn } from './tronTransaction'
