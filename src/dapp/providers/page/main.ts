// Runs in every page of the DApp browser, before the page's own scripts. It is bundled into
// ../pageScript.json: after a change here, run `npx tsx scripts/pageScript.ts`.
import { bitcoin } from './bitcoin'
import { post } from './channel'
import { evm } from './evm'
import { solana } from './solana'
import { sui } from './sui'
import { tron } from './tron'

/** A wallet that the page cannot take does not keep the others away. */
function attempt(install: () => void) {
  try {
    install()
  } catch {
    // The page sees that this wallet is missing.
  }
}

const { families } = vxValues
attempt(evm)
if (families.includes('sol')) attempt(solana)
if (families.includes('sui')) attempt(sui)
if (families.includes('trx')) attempt(tron)
if (families.includes('btc')) attempt(bitcoin)

/** Also tells the app at once that this document has taken the place of the one before. */
const tellUserAgent = () => post({ __vxua: navigator.userAgent })
attempt(tellUserAgent)
window.addEventListener('load', tellUserAgent)

attempt(() => {
  const vexley = Object.freeze({
    isVexley: true,
    source: 'in-app-browser',
    client: 'vessik',
    version: vxValues.appVersion,
    platform: 'android',
  })
  Object.defineProperty(window, 'vexley', { value: vexley })
})
