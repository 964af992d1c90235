/*
 * Installs the bridge with hardware keys, then the authenticator on the same window.
 */
import { installAuthenticator } from './authenticator'
import { installBridgeShim, type Page } from './bridgeShim'

const page = window as unknown as Page & Window
installBridgeShim(page, true)
installAuthenticator(page)
