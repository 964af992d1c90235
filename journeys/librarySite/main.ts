import * as solana from './solana'
import * as sui from './sui'
import * as tron from './tron'

/** What the journey has the site do. */
export const site = { solana, sui, tron }
Object.assign(window, { site })
document.body.textContent = 'Ready'
