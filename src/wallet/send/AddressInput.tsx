/*
 * Renders the recipient field of a transfer, with one button for the address book and one for the
 * scanner. The parent owns the text: typing, a picked contact and a scan result all end in the
 * same onChange, and the new text comes back as value. The only state kept here is which of the
 * two overlays is open.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { recipientIn } from '../../chains/codecs'
import { useT } from '../../i18n/i18n'
import { ScannerModal } from '../../links/ScannerModal'
import { parseScanned } from '../../links/scanRouting'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { FieldLabel } from '../../ui/walletKit'
import { ContactSheet } from './ContactSheet'
import type { Payee } from './useRecipient'

type Props = {
  book: Payee['recipient']['book']
  /** Only contacts of this chain's family are listed. */
  chain: string
  value: string
  onChange: (text: string) => void
  onBlur?: () => void
  placeholder: string
  /**
   * Opens the scanner on mount, or later when it turns true.
   */
  opensScanner?: boolean
}

/** An address field with buttons for the address book and the scanner. */
export function AddressInput({ book, chain, value, onChange, opensScanner, ...props }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  // One value for both overlays, so that they can't be open at the same time.
  const [open, setOpen] = useState<'scanner' | 'contacts' | null>(null)
  const close = () => setOpen(null)

  // Runs again only when opensScanner changes. Closing the scanner therefore doesn't reopen it,
  // even though the prop is still true.
  useEffect(() => {
    if (opensScanner) setOpen('scanner')
  }, [opensScanner])

  // The label is a Chinese source text and is translated here. The chip is at least 32 high, and
  // hitSlop adds 6 above and below, which makes 44 to touch.
  const chip = (icon: IconName, label: string, onPress: () => void) => (
    <Touch
      style={[styles.chip, { backgroundColor: tc.chipBg }]}
      hitSlop={{ top: 6, bottom: 6 }}
      onPress={onPress}
    >
      <Icon name={icon} size={15} color={tc.chipText} />
      <Text style={{ fontSize: 13, color: tc.chipText }}>{t(label)}</Text>
    </Touch>
  )

  // Typed or pasted text goes through recipientIn first, and through parseScanned if that finds
  // nothing, so value can differ from what was entered. Contacts and scan results are passed on as
  // they come.
  return (
    <>
      <FieldLabel>{t('收款地址')}</FieldLabel>
      <TextInput
        style={[styles.input, { backgroundColor: tc.inputBg, color: tc.text }]}
        value={value}
        onChangeText={(text) => onChange(recipientIn(text) ?? parseScanned(text))}
        onBlur={props.onBlur}
        multiline
        numberOfLines={2}
        verbatim
        placeholder={props.placeholder}
        placeholderTextColor={tc.sub}
        aria-label={t('收款地址')}
        testID="send-to"
      />
      <View style={styles.chips}>
        {chip('book', '地址簿', () => setOpen('contacts'))}
        {chip('scan', '扫码', () => setOpen('scanner'))}
      </View>
      <ContactSheet
        visible={open === 'contacts'}
        book={book}
        chain={chain}
        onPick={(address) => {
          // ContactSheet doesn't close itself after a pick, so this has to.
          onChange(address)
          close()
        }}
        onClose={close}
      />
      <ScannerModal
        visible={open === 'scanner'}
        onResult={onChange}
        onWalletConnect={(uri) => navigate('WalletConnect', { uri })}
        onClose={close}
      />
    </>
  )
}

/**
 * The minimum height fits two lines: 2 × 21 line height plus 2 × 11 padding is 64.
 */
const styles = StyleSheet.create({
  input: {
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: 11,
    borderRadius: TR.radius.chip,
    fontSize: 15,
    lineHeight: 21,
    textAlignVertical: 'top',
  },
  chips: { flexDirection: 'row', gap: 8, marginTop: 10 },
  chip: { ...inRow, gap: 6, minHeight: 32, paddingHorizontal: 12, borderRadius: TR.radius.chip },
})
