import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { type Contact, Contacts } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'

/** How the user calls an address: the name of a contact or of another own wallet. */
export function useKnownName(address: string): string | undefined {
  const wallets = useSession((session) => session.wallets)
  const [contacts, setContacts] = useState<Contact[]>([])

  useEffect(() => {
    Contacts.list().then(
      (answer) => setContacts(answer?.list ?? []),
      () => {}, // the address itself is always shown
    )
  }, [])

  const wanted = normalAddress(address)
  if (!wanted) return undefined
  const isMeant = (other?: string) => normalAddress(other) === wanted
  const contact = contacts.find((one) => isMeant(one.address))
  const wallet = wallets.find(({ addresses, addressList }) =>
    [...Object.values(addresses ?? {}), ...(addressList ?? []).map((one) => one.address)].some(
      isMeant,
    ),
  )
  return contact?.label || contact?.name || wallet?.label || undefined
}
