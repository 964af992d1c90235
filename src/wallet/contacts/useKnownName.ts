import { useEffect, useState } from 'react'
import { checkedAddresses } from '../../account/checkedAddresses'
import { useSession } from '../../account/session'
import { type Contact, Contacts } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { isTrustedAs, type TrustedAddress, trustedAddresses } from './trustedAddresses'

export const UNPROVED_NAME =
  '这个名字不是在这台手机上存的。有人盗用你的登录时,可能在名字后面换上自己的地址。请先向对方核对地址。'

/** The address book. */
export const listContacts = async () => (await Contacts.list()).list ?? []

type Known = {
  name?: string
  /** Only the service says that the address belongs to the name. */
  unproved?: boolean
  /** What was saved or paid on this phone. */
  trusted: string[]
  /** Whoever picks from it gets the names, and the warnings, of this very list. */
  book: Pick<ReturnType<typeof useFreshLoad<Contact[]>>, 'load' | 'retry'>
}

/** What was saved or paid on this phone, looked up anew for each address. */
export function useTrustedAddresses(address: string): TrustedAddress[] {
  const userId = useSession((session) => session.user?.id)
  const [trusted, setTrusted] = useState<TrustedAddress[]>([])
  // The last payment may have added one. Nothing is drawn anew for the same ones.
  useEffect(() => {
    if (userId === undefined) return
    void trustedAddresses(userId).then((now) =>
      setTrusted((before) => (String(before) === String(now) ? before : now)),
    )
  }, [userId, address])
  return trusted
}

/** How the user calls an address: the name of a contact or of another own wallet. */
export function useKnownName(address: string): Known {
  const wallets = useSession((session) => session.wallets)
  const book = useFreshLoad('contacts', listContacts)
  const { load, retry } = book
  const wanted = normalAddress(address)
  const known = useTrustedAddresses(wanted)

  // The address itself is always shown; a list that did not come is asked for again with the next one.
  useEffect(() => {
    if (load.status === 'failed') void retry()
  }, [wanted])

  const trusted = known.map(([one]) => one)
  if (!wanted) return { trusted, book }
  const isMeant = (other?: string) => normalAddress(other) === wanted
  const holds = ({ addresses, addressList }: Partial<(typeof wallets)[number]>) =>
    [...Object.values(addresses ?? {}), ...(addressList ?? []).map((one) => one.address)].some(
      isMeant,
    )
  const own = wallets.find((wallet) => wallet.hasLocalShare && holds(checkedAddresses(wallet)))
  const contact = answerOf(load)?.find((one) => isMeant(one.address))
  const named = contact?.label || contact?.name || (own ?? wallets.find(holds))?.label
  if (!named) return { trusted, book }
  const isProved = own || isTrustedAs(known, wanted, named)
  return { trusted, book, name: named, unproved: !isProved }
}
