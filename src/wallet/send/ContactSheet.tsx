import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { Pressable } from 'react-native'
import { Contacts } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
import { AddressText } from '../AddressText'

type Contact = NonNullable<Awaited<ReturnType<typeof Contacts.list>>['list']>[number]

type Props = {
  visible: boolean
  chain: string
  onPick: (address: string) => void
  onClose: () => void
}

/** The address book, as far as it fits the chosen chain. */
export function ContactSheet({ visible, chain, onPick, onClose }: Props) {
  const t = useT()
  const tc = useTradeColors()
  const { navigate } = useNavigation()
  const [contacts, setContacts] = useState<Contact[]>()
  const family = getChain(chain)?.family ?? 'EVM'
  const fitting = contacts?.filter((contact) => (contact.chain_family ?? 'EVM') === family)

  useEffect(() => {
    if (!visible) return
    Contacts.list().then(
      (answer) => setContacts(answer?.list ?? []),
      () => setContacts((last) => last ?? []),
    )
  }, [visible])

  return (
    <Sheet visible={visible} onClose={onClose} title={t('地址簿')} scroll>
      {fitting?.length === 0 && (
        <>
          <Text style={{ textAlign: 'center', paddingTop: 32, color: tc.sub }}>
            {t('暂无联系人')}
          </Text>
          <LinkButton
            label={t('添加联系人')}
            onPress={() => {
              onClose()
              navigate('Contacts', { address: '', family })
            }}
          />
        </>
      )}
      {fitting?.map((contact) => (
        <Pressable
          key={contact.id}
          onPress={() => onPick(contact.address)}
          accessibilityRole="button"
          style={{ paddingVertical: 12, borderBottomWidth: 1, borderBottomColor: tc.segTrack }}
        >
          <Text style={{ fontSize: 15, fontWeight: '600', color: tc.text }}>
            {contact.label || contact.name || t('(未命名)')}
          </Text>
          <AddressText
            address={contact.address}
            style={{ fontSize: 13, marginTop: 3, color: tc.sub }}
          />
        </Pressable>
      ))}
    </Sheet>
  )
}
