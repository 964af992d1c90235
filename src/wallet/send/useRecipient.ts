/*
 * Holds the entered recipient and derives its name, risk and format error from local data on each
 * render. A format error opens a second path: if the address belongs to another chain family, an
 * asset that could be sent there is offered instead.
 */
import { useState } from 'react'
import { useSession } from '../../account/session'
import { isAddress, recipientFamily } from '../../chains/codecs'
import { useT } from '../../i18n/i18n'
import { useKnownName } from '../contacts/useKnownName'
import { addrError, addrRisk, isFullLength } from './rules/recipient'
import { assetFor, type ChosenAsset } from './rules/source'

/** The recipient, and the checks that need no service. */
export function useRecipient(
  { chain, tokenAddress }: ChosenAsset,
  from: string,
  chains: readonly string[],
) {
  const t = useT()
  const balances = useSession((session) => session.balances)
  const [to, setTo] = useState('')
  const [touched, setTouched] = useState(false)
  const recipient = useKnownName(to)

  // The chosen token is listed separately, so that it is covered even without a balance row.
  const contracts = [
    tokenAddress,
    ...balances.filter((row) => row.chain === chain).map((row) => row.tokenAddress),
  ]
  const deviceRisk = addrRisk(chain, to, from, contracts, recipient.trusted)
  const formatError = addrError(chain, to, t, isAddress)
  // Looked up only after a format error, so an address that fits the current chain doesn't suggest
  // a switch.
  const toFamily = formatError ? recipientFamily(to) : undefined
  return {
    to,
    setTo,
    touch: () => setTouched(true),
    /** The recipient's name. */
    recipient,
    deviceRisk,
    formatError,
    /** Hidden while the user is still typing. */
    shownFormatError: to.trim() && (touched || isFullLength(chain, to)) ? formatError : null,
    addressPasses: !!to.trim() && !formatError && !deviceRisk.block && !deviceRisk.warn,
    /** An asset of another network that the recipient can receive. */
    fitting: toFamily ? assetFor(toFamily, balances, chains) : null,
  }
}

export type Payee = ReturnType<typeof useRecipient>
