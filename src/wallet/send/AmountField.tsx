import { Pressable, StyleSheet, View } from 'react-native'
import { balanceFigure } from '../../format/amounts'
import { dollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { FieldLabel } from '../../ui/walletKit'
import { minSendHint } from './rules/amount'
import type { SendDraft } from './useSendDraft'

export function AmountField({ draft }: { draft: SendDraft }) {
  const t = useT()
  const tc = useTradeColors()
  const { limits, amountUsd, tooMuch } = draft
  const leastHint = minSendHint(limits, t)

  return (
    <View>
      <View style={styles.head}>
        <FieldLabel>{t('金额')}</FieldLabel>
        <Text numberOfLines={1} style={{ flexShrink: 1, fontSize: 13, color: tc.sub }}>
          {`${t('可用')} ${balanceFigure(limits.available)} ${limits.symbol}`}
        </Text>
      </View>
      <View style={[styles.field, { backgroundColor: tc.inputBg }]}>
        <TextInput
          style={[styles.input, { color: tc.text }]}
          value={draft.typedAmount}
          onChangeText={draft.setTypedAmount}
          keyboardType="decimal-pad"
          placeholder="0.00"
          placeholderTextColor={tc.sub}
          accessibilityLabel={t('金额')}
          testID="send-amount"
        />
        <Pressable
          onPress={draft.fillMax}
          hitSlop={10}
          accessibilityRole="button"
          style={[styles.max, { backgroundColor: tc.surface }]}
        >
          <Text style={{ fontWeight: '700', color: tc.btnBlue }}>MAX</Text>
        </Pressable>
      </View>
      {draft.unitPrice > 0 && (
        <Text style={[styles.line, { color: tc.sub }]}>≈ {dollars(amountUsd)}</Text>
      )}
      {tooMuch && <Text style={[styles.line, { color: tc.sell }]}>{tooMuch}</Text>}
      {leastHint && <Text style={[styles.line, { color: tc.sub }]}>{leastHint}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: TR.radius.chip,
    paddingEnd: 14,
  },
  input: { flex: 1, minWidth: 0, paddingHorizontal: 14, paddingVertical: 12, fontSize: 22 },
  max: { paddingHorizontal: 8, paddingVertical: 4, borderRadius: TR.radius.sm },
  line: { marginTop: 6, fontSize: 13, lineHeight: 18 },
})
