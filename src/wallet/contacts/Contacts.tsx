/*
 * Shows the address book, with the form for a new contact above the rows. Adding and removing go
 * to the service and then reload the list through the same `retry`, so the rows come from the
 * service's answer and not from a local edit. A contact added here is also recorded on this phone
 * as trusted, which `useKnownName` later uses to tell it from names given elsewhere. Pressing a
 * row opens the Send screen with its address.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { type Contact, Contacts as ContactBook } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import type { ChainFamily } from '../../chains/chainTable'
import { isAddress, recipientFamily, recipientIn } from '../../chains/codecs'
import { fmtT, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Avatar } from '../../ui/Avatar'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { LoadState } from '../../ui/EmptyState'
import { Field } from '../../ui/Field'
import { Screen } from '../../ui/headers'
import { OneLine, Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, S, theme } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { answerOf, useLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import { AddressText } from '../AddressText'
import { trustAddress } from './trustedAddresses'
import { listContacts } from './useKnownName'

/** Older contacts have no family: they are EVM addresses. */
const familyLabel = (family?: string): string =>
  family === 'COSMOS' ? 'Cosmos' : (getChain(family)?.name ?? (family || 'EVM'))

/** The families whose addresses the address book takes. */
const CONTACT_FAMILIES = (
  'EVM SOL SUI TRX BTC DOGE LTC XRP COSMOS INJ TON APTOS NEAR'.split(' ') as ChainFamily[]
).map((key) => ({ key, label: familyLabel(key) }))

/** The address book. */
export function Contacts() {
  const t = useT()
  const { navigate } = useNavigation()
  const { load, retry } = useLoad('contacts', listContacts)

  // Nothing is sent unless the user confirms. `retry` is passed for both outcomes, so a failed
  // deletion shows itself by the contact still being in the reloaded list.
  async function remove({ id }: Contact) {
    const isConfirmed = await askToConfirm(t('删除联系人'), t('确定删除该联系人吗?'), t('删除'), {
      style: 'destructive',
    })
    // Reloads after a failure as well, because the contact may have been deleted.
    if (isConfirmed) await ContactBook.remove(id).then(retry, retry)
  }

  // The header is passed as an element. An inline component would be a new type at each render, so
  // React would mount the form again and lose what was typed. `FlatList` shows the empty component
  // whenever it has no rows, which is why `LoadState` receives the load and `retry` besides the
  // text for an empty book.
  return (
    <Screen title={t('地址簿')}>
      <FlatList
        data={answerOf(load)}
        keyExtractor={({ id }) => String(id)}
        renderItem={({ item }) => (
          <ContactRow
            contact={item}
            onOpen={() => navigate('Send', { to: item.address })}
            onRemove={() => void remove(item)}
          />
        )}
        ListHeaderComponent={<NewContact onAdded={retry} />}
        ListEmptyComponent={
          <LoadState load={load} empty={t('暂无联系人')} onRetry={() => void retry()} />
        }
        {...besideKeyboard}
        contentContainerStyle={{ padding: 16, paddingBottom: 32 }}
      />
    </Screen>
  )
}

/**
 * `onAdded` returns a promise so that `add` can wait for the reload.
 */
function NewContact({ onAdded }: { onAdded: () => Promise<void> }) {
  const t = useT()
  const userId = useSession((session) => session.user?.id)
  // The parameters only set the first values of the form, because `useState` ignores its argument
  // after the first render. An address given this way doesn't pass through `enterAddress`, so its
  // family is checked only in `add`.
  const params = useParams('Contacts')
  const [family, setFamily] = useState<ChainFamily>(params?.family ?? 'EVM')
  const [remark, setRemark] = useState('')
  const [typedAddress, setTypedAddress] = useState(params?.address ?? '')
  const { busy, run } = useBusy()

  // Runs at each change of the field, for typing as well as pasting. If `recipientIn` finds no
  // address, the text is kept as it is, so that a half-typed address isn't lost. The family
  // changes only if the text doesn't fit the chosen one and `recipientFamily` recognises another.
  function enterAddress(text: string) {
    const address = recipientIn(text) ?? text
    setTypedAddress(address)
    // Keeps the family if the address fits, because some fit several.
    if (!isAddress(family, address)) setFamily((chosen) => recipientFamily(address) ?? chosen)
  }

  // The order matters: the service is asked first, and if it refuses, the error leaves this method
  // before the address is trusted or the fields are cleared, so the user can try again with the
  // same input.
  async function add() {
    const address = typedAddress.trim()
    if (!address) return void showMessage(t('请填写地址'))
    // Checked again here because the user can choose another network after entering the address,
    // and that choice doesn't run `enterAddress`.
    if (!isAddress(family, address)) {
      // Translated before the network is filled in, as the text with its {net} placeholder is the
      // key of the translation.
      const hint = t('请检查所选网络是否与地址匹配({net})')
      return void showMessage(t('地址格式不对'), fmtT(hint, { net: familyLabel(family) }))
    }
    // A remark of spaces counts as none. The name is then the first 8 characters of the address:
    // 0x1234567890… becomes '0x123456'.
    const name = remark.trim() || address.slice(0, 8)
    await ContactBook.add({ name, label: name, address, chainFamily: family })
    // Must store the same name that the service received. `useKnownName` compares the two and
    // marks the contact as coming from elsewhere if they differ. Without a signed-in user there is
    // no list to write to, and the step is skipped.
    if (userId !== undefined) await trustAddress(userId, address, name)
    // Only the two texts are cleared. The chosen network stays for the next contact.
    setRemark('')
    setTypedAddress('')
    // Awaited, so that `add` ends only when the reload has.
    await onAdded()
  }

  return (
    <View style={S.card}>
      <Text style={S.label}>{t('网络')}</Text>
      <ChoiceChips options={CONTACT_FAMILIES} chosen={family} onChoose={setFamily} />
      <Field
        label={t('备注名(可选)')}
        value={remark}
        onChangeText={setRemark}
        placeholder={t('例如:老王')}
        around={{ marginTop: 16 }}
      />
      <Field
        label={t('地址')}
        value={typedAddress}
        onChangeText={enterAddress}
        verbatim
        placeholder={t('0x... / T... / 其他链地址')}
        around={{ marginTop: 16 }}
      />
      <GradientButton
        label={t('添加联系人')}
        loading={busy}
        onPress={() => void run(add, '添加失败')}
        style={{ marginTop: 16 }}
      />
    </View>
  )
}

type RowProps = { contact: Contact; onOpen: () => void; onRemove: () => void }

/**
 * Prefers the label to the name, as `contactName` does, but ends in a visible placeholder. `||`
 * also passes over empty texts, which `??` would show as a blank name. The two touch areas lie
 * side by side, not nested, so a press on delete doesn't open the Send screen as well.
 */
function ContactRow({ contact, onOpen, onRemove }: RowProps) {
  const t = useT()
  const { address, label, name } = contact
  return (
    <View style={styles.row}>
      <Touch onPress={onOpen} style={styles.contact}>
        <Avatar seed={address} size={32} />
        <View style={{ flex: 1, gap: 3 }}>
          <View style={{ ...inRow, gap: 8 }}>
            <OneLine style={styles.name}>{label || name || t('(未命名)')}</OneLine>
            <Text style={styles.tag}>{familyLabel(contact.chain_family)}</Text>
          </View>
          <AddressText address={address} style={[S.mono, S.muted]} />
        </View>
      </Touch>
      <Touch onPress={onRemove} hitSlop={12}>
        <Text style={{ fontSize: 14, color: color.redInk }}>{t('删除')}</Text>
      </Touch>
    </View>
  )
}

/**
 * A long name shrinks while the family tag keeps its full width, so the network stays readable.
 * `overflow: 'hidden'` is there because iOS doesn't clip a text's background to its rounded
 * corners without it.
 */
const styles = StyleSheet.create({
  row: {
    ...inRow,
    gap: 12,
    marginBottom: 8,
    padding: 14,
    borderRadius: theme.radius.lg,
    backgroundColor: color.surface,
  },
  contact: { ...inRow, flex: 1, gap: 12 },
  name: { flexShrink: 1, fontFamily: ff.bodySemi, fontSize: 15, color: color.text },
  tag: {
    flexShrink: 0,
    fontSize: 11,
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: theme.radius.sm,
    overflow: 'hidden',
    color: color.muted,
    backgroundColor: color.surface2,
  },
})
