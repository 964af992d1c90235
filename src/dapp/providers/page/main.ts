// Runs in every page of the DApp browser, before the page's own scripts. It is bundled into
// ../pageScript.json: after a change here, run `npx tsx scripts/pageScript.ts`.
import { bitcoin } from './bitcoin'
import { post } from './channel'
import { evm } from './evm'
import { solana } from './solana'
import { sui } from './sui'
import { tron } from './tron'

const page = window as { __vxInjected?: boolean }

/** A wallet that the page cannot take does not keep the others away. */
function attempt(install: () => void) {
  try {
    install()
  } catch {
    // The page sees that this wallet is missing.
  }
}

if (!page.__vxInjected) {
  page.__vxInjected = true
  const { families } = vxValues
  attempt(evm)
  if (families.includes('sol')) attempt(solana)
  if (families.includes('sui')) attempt(sui)
  if (families.includes('trx')) attempt(tron)
  if (families.includes('btc')) attempt(bitcoin)
  window.addEventListener('load', () => post({ __vxua: navigator.userAgent }))
}

attempt(() => {
  const vexley = Object.freeze({
    isVexley: true,
    source: 'in-app-browser',
    client: 'vessik',
    version: vxValues.appVersion,
    platform: 'android',
  })
  Object.assign(window, { vexley })
})
