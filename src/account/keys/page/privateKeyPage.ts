/*
 * Installs the bridge on the page's window, without the hardware-key requests.
 */
import { installBridgeShim, type Page } from './bridgeShim'

installBridgeShim(window as unknown as Page, false)
