import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { ScannerModal } from '../../app/links/ScannerModal'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { FieldLabel } from '../../ui/walletKit'
import { isEvmChain } from '../chains/catalogue'
import { ContactSheet } from './ContactSheet'
import { memoWarning } from './rules/recipient'
import type { SendDraft } from './useSendDraft'

export function RecipientField({ draft, scanAtOnce }: { draft: SendDraft; scanAtOnce: boolean }) {
  const t = useT()
  const tc = useTradeColors()
  const { navigate } = useNavigation()
  const [open, setOpen] = useState<'scanner' | 'contacts' | null>(null)
  const { chain } = draft.asset
  const memo = memoWarning(chain)
  const close = () => setOpen(null)

  useEffect(() => {
    if (scanAtOnce) setOpen('scanner')
  }, [scanAtOnce])

  const chip = (icon: IconName, label: string, onPress: () => void) => (
    <Pressable
      style={[styles.chip, { backgroundColor: tc.chipBg }]}
      onPress={onPress}
      accessibilityRole="button"
    >
      <Icon name={icon} size={15} color={tc.chipText} />
      <Text style={{ fontSize: 13, color: tc.chipText }}>{t(label)}</Text>
    </Pressable>
  )

  return (
    <View>
      <FieldLabel>{t('收款地址')}</FieldLabel>
      <TextInput
        style={[styles.input, { backgroundColor: tc.inputBg, color: tc.text }]}
        value={draft.to}
        onChangeText={draft.setTo}
        onBlur={draft.touch}
        multiline
        numberOfLines={2}
        autoCapitalize="none"
        autoCorrect={false}
        spellCheck={false}
        placeholder={t(
          isEvmChain(chain) ? '0x... 或选择联系人(完整地址)' : '输入收款地址或选择联系人(完整地址)',
        )}
        placeholderTextColor={tc.faint}
        accessibilityLabel={t('收款地址')}
        testID="send-to"
      />
      <View style={styles.chips}>
        {chip('book', '地址簿', () => setOpen('contacts'))}
        {chip('scan', '扫码', () => setOpen('scanner'))}
      </View>
      {memo && <Text style={[styles.line, { color: tc.warnText }]}>{t(memo)}</Text>}
      <Verdict draft={draft} />
      <ContactSheet
        visible={open === 'contacts'}
        chain={chain}
        onPick={(address) => {
          draft.setTo(address)
          close()
        }}
        onClose={close}
      />
      <ScannerModal
        visible={open === 'scanner'}
        onResult={draft.setTo}
        onWalletConnect={(uri) => navigate('WalletConnect', { uri })}
        onClose={close}
      />
    </View>
  )
}

function Verdict({ draft }: { draft: SendDraft }) {
  const t = useT()
  const tc = useTradeColors()
  const { shownFormatError, deviceRisk, addressPasses } = draft
  const problem = shownFormatError ?? (deviceRisk.block && t(deviceRisk.block))
  if (problem) return <Text style={[styles.line, { color: tc.sell }]}>{problem}</Text>
  if (deviceRisk.warn) {
    return <Text style={[styles.line, { color: tc.warnText }]}>{t(deviceRisk.warn)}</Text>
  }
  if (!addressPasses) return null
  return (
    <View style={[styles.line, { flexDirection: 'row', alignItems: 'center', gap: 5 }]}>
      <Icon name="check" size={14} color={tc.buy} />
      <Text style={{ fontSize: 13, color: tc.buy }}>{t('地址格式校验通过')}</Text>
    </View>
  )
}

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
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: TR.radius.chip,
  },
  line: { marginTop: 8, fontSize: 13, lineHeight: 19 },
})
