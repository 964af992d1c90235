import { useEffect, useState } from 'react'
import { checkedAddresses } from '../../account/checkedAddresses'
import { useSession } from '../../account/session'
import { type Contact, Contacts } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { contactName, type TrustedAddress, trustedAddresses } from './trustedAddresses'

/** The address book. */
export const listContacts = async () => (await Contacts.list()).list ?? []

type Known = {
  name?: string
  /** The name was given on another device, or by somebody with a stolen session. */
  isFromElsewhere?: boolean
  /** Addresses that were saved or paid on this phone. */
  trusted: string[]
  /** The loaded address book, so that the picker shows the same names. */
  book: Pick<ReturnType<typeof useFreshLoad<Contact[]>>, 'load' | 'retry'>
}

/** Addresses that were saved or paid on this phone. */
export function useTrustedAddresses(address: string): TrustedAddress[] {
  const userId = useSession((session) => session.user?.id)
  const wallets = useSession((session) => session.wallets)
  const [trusted, setTrusted] = useState<TrustedAddress[]>([])
  // Payments and restored wallets add addresses. Equal lists keep their identity to avoid a render.
  useEffect(() => {
    if (userId === undefined) return
    void trustedAddresses(userId).then((now) =>
      setTrusted((before) => (String(before) === String(now) ? before : now)),
    )
  }, [userId, address, wallets])
  return trusted
}

/** Returns the user's name for an address: the contact's, or that of an own wallet. */
export function useKnownName(address: string): Known {
  const wallets = useSession((session) => session.wallets)
  const book = useFreshLoad('contacts', listContacts)
  const { load, retry } = book
  const normalized = normalAddress(address)
  const known = useTrustedAddresses(normalized)

  // Retries a failed list with the next address.
  useEffect(() => {
    if (load.status === 'failed') void retry()
  }, [normalized])

  const trusted = known.map(([one]) => one)
  if (!normalized) return { trusted, book }
  const isSameAddress = (other?: string) => normalAddress(other) === normalized
  const holds = ({ addresses, addressList }: Partial<(typeof wallets)[number]>) =>
    [...Object.values(addresses ?? {}), ...(addressList ?? []).map((entry) => entry.address)].some(
      isSameAddress,
    )
  const ownWallet = wallets.find(
    (wallet) => wallet.hasLocalShare && holds(checkedAddresses(wallet)),
  )
  const contact = answerOf(load)?.find((entry) => isSameAddress(entry.address))
  const name = (contact && contactName(contact)) || (ownWallet ?? wallets.find(holds))?.label
  if (!name) return { trusted, book }
  const isTrusted =
    ownWallet ||
    known.some(
      ([knownAddress, knownName]) => knownAddress === normalized && (knownName ?? name) === name,
    )
  return { trusted, book, name, isFromElsewhere: !isTrusted }
}
