// One script file for all that needs hashes: apart, each would bring them into the first one.
export { addressWord } from './addressWord'
export { isAddress, isRecipient, recipientFamily } from './isAddress'
export { solanaSigners } from './solanaSigners'
export { readTronTransaction, tronAddressIn } from './tronTransaction'
