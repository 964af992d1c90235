/*
 * Warns about a recipient before a transfer is sent. A signed-in client posts the chain, the
 * recipient and perhaps the token's contract; the first check that matches supplies the level and
 * the reason. A finding doesn't change "ok", so clients have to look at the level.
 */
import { isAddress } from 'viem'
import type { Service } from '../context'
import type { DevSettings } from '../dev/settings'
import { maybe, text } from '../fields'
import { takes } from '../requests'
import { BASE, comparable } from './base'
import { evmReader } from './evmReader'
import { findToken } from './tokens'

type Verdict = { level: 'block' | 'warn'; code: string; message?: string }

/**
 * In lower case, because they're compared with the result of comparable().
 */
const BURN_ADDRESSES = [
  '0x0000000000000000000000000000000000000000',
  '0x000000000000000000000000000000000000dead',
]

/** Checks the recipient of a transfer. */
export function addressCheck(service: Service, settings: DevSettings) {
  // The configured addresses come first, so their verdict wins over the built-in ones.
  async function verdict(chain: string, to: string, contract: string): Promise<Verdict | null> {
    const address = comparable(to)
    for (const [risky, known] of Object.entries(settings.get('riskyAddresses'))) {
      if (comparable(risky) === address) return known
    }
    if (contract && comparable(contract) === address)
      return { level: 'block', code: 'token_contract' }
    if (findToken(chain, to)) return { level: 'block', code: 'known_token' }
    if (BURN_ADDRESSES.includes(address)) return { level: 'block', code: 'burn_address' }
    // Without strict, an address with a wrong checksum is still looked up. Other formats end here.
    if (!isAddress(to, { strict: false })) return null
    // A chain without an EVM reader gives undefined, so no warning.
    const code = await evmReader(service, chain)?.getCode({ address: to })
    return code ? { level: 'warn', code: 'contract_generic' } : null
  }

  service.app.post(
    `${BASE}/address/precheck`,
    takes({ body: { chain: text(20), to: text(1000).min(1), tokenContract: maybe(text()) } }),
    async (request) => {
      service.accounts.session(request)
      const { chain, to, tokenContract = '' } = request.body
      const found = await verdict(chain.toUpperCase(), to, tokenContract)
      if (!found) return { ok: true, reasons: [] }
      return {
        ok: true,
        level: found.level,
        reasons: [{ code: found.code, message: found.message }],
      }
    },
  )
}
