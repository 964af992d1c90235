// Runs in every page of the DApp browser, before the page's own scripts. It is bundled into
// ../pageScript.json: after a change here, run `npx tsx scripts/pageScript.ts`.
import { bitcoin } from './bitcoin'
import { post } from './channel'
import { evm } from './evm'
import { solana } from './solana'
import { sui } from './sui'
import { tron } from './tron'

/** Installs a provider. An exception doesn't prevent the others from being installed. */
function attempt(install: () => void) {
  try {
    install()
  } catch {
    // The page finds no such wallet.
  }
}

const { families } = vxValues
attempt(evm)
if (families.includes('sol')) attempt(solana)
if (families.includes('sui')) attempt(sui)
if (families.includes('trx')) attempt(tron)
if (families.includes('btc')) attempt(bitcoin)

/** Also tells the app that the tab shows a new document. */
const reportUserAgent = () => post({ __vxua: navigator.userAgent })
attempt(reportUserAgent)
window.addEventListener('load', reportUserAgent)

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
