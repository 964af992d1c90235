import * as solana from './solana'
import * as sui from './sui'
import * as tron from './tron'

/** Functions that the tests call in the page. */
export const site = { solana, sui, tron }
Object.assign(window, { site })
// Most sites look for wallets only once, in their first script.
const { hadWallet } = window as unknown as { hadWallet: boolean }
document.body.textContent = hadWallet ? 'Ready' : 'No wallet'
