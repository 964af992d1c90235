// One script file for all that needs hashes: apart, each would bring them into the first one.
export { isRouterCall, matchesArrival } from '../../workers/chains/arrival'
export { isAddress, isRecipient, recipientFamily, recipientIn } from './isAddress'
export { solanaSigners } from './solanaSigners'
export { readTronTransaction, tronAddressIn } from './tronTransaction'
