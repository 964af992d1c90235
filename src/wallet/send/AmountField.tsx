/*
 * Renders the amount field of a transfer with its MAX button and the lines below it: value in
 * dollars, balance error, balance on other networks and minimum. It has no state of its own.
 * Typing and MAX both write to the draft, and the limits, error and dollar value are read back
 * from there.
 */
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { dispSym } from '../../chains/catalogue'
import { formatBalance } from '../../format/amounts'
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { ErrorText } from '../../ui/ErrorText'
import { OneLine, Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { FieldLabel } from '../../ui/walletKit'
import { useBalanceFormat } from '../TotalValue'
import { minSendHint } from './rules/amount'
import type { SendDraft } from './useSendDraft'

export function AmountField({ draft }: { draft: SendDraft }) {
  const t = useT()
  const formatHeld = useBalanceFormat()
  const { limits, amountUsd, balanceError } = draft
  // Already translated, because it gets t. Without a hint, the line is left out.
  const minHint = minSendHint(limits, t)
  const balances = useSession((session) => session.balances)
  // Sums the same coin on the other chains, for information only; the limits don't depend on it.
  // With 20 on the draft's chain and 50 and 30 on two others, the result is 80. Unverified tokens
  // and DeFi positions don't count. Symbols are compared in their displayed form, so dispSym has
  // to stay on the balance's side. Without balances the sum is 0, which hides the hint.
  const elsewhere = balances
    .filter(
      ({ chain, symbol, verified, category }) =>
        verified &&
        category !== 'defi' &&
        chain !== draft.asset.chain &&
        dispSym(symbol) === limits.symbol,
    )
    .reduce((sum, { amount }) => sum + amount, 0)

  // The dollar line depends on the unit price and not on the value, so it stays while the amount
  // is worth 0. The hint about other networks needs a balance error, because it only helps when
  // this chain's balance falls short. It also needs a verified token: the sum matches by symbol
  // alone, so a token that merely shares a symbol would be credited with the balances of another
  // one.
  return (
    <View>
      <View style={styles.head}>
        <FieldLabel>{t('金额')}</FieldLabel>
        <OneLine style={{ flexShrink: 1, fontSize: 13, color: tc.sub }}>
          {`${t('可用')} ${formatHeld(limits.available)} ${limits.symbol}`}
        </OneLine>
      </View>
      <View style={styles.field}>
        <TextInput
          style={[styles.input, { color: tc.text }]}
          value={draft.typedAmount}
          onChangeText={draft.setTypedAmount}
          keyboardType="decimal-pad"
          placeholder="0.00"
          placeholderTextColor={tc.sub}
          aria-label={t('金额')}
          testID="send-amount"
        />
        <Touch
          onPress={draft.fillMax}
          hitSlop={10}
          style={[styles.max, { backgroundColor: tc.surface }]}
        >
          <Text style={{ fontWeight: '700', color: tc.btnBlue }}>MAX</Text>
        </Touch>
      </View>
      {draft.unitPrice > 0 && (
        <Text style={[styles.line, { color: tc.sub }]}>≈ {formatDollars(amountUsd)}</Text>
      )}
      <ErrorText text={balanceError} style={styles.line} />
      {balanceError && draft.verified && elsewhere > 0 && (
        <Text style={[styles.line, { color: tc.sub }]}>
          {fmtT(t('其他网络上还有 {n} {sym}。每笔付款只能从一个网络付出。'), {
            n: formatBalance(elsewhere),
            sym: limits.symbol,
          })}
        </Text>
      )}
      {minHint && <Text style={[styles.line, { color: tc.sub }]}>{minHint}</Text>}
    </View>
  )
}

/**
 * The input takes the free width and may shrink (minWidth 0), so that a long amount doesn't push
 * MAX out of the row.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
  field: { ...inRow, borderRadius: TR.radius.chip, paddingEnd: 14, backgroundColor: tc.inputBg },
  input: { flex: 1, minWidth: 0, paddingHorizontal: 14, paddingVertical: 12, fontSize: 22 },
  max: { paddingHorizontal: 8, paddingVertical: 4, borderRadius: TR.radius.sm },
  line: { marginTop: 6, fontSize: 13, lineHeight: 18 },
})
