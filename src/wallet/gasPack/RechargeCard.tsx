/*
 * Draws the form that tops up the gas balance from the wallet's own coins. useRecharge holds the
 * whole draft, and the component keeps no state: it displays the draft and hands choices, typed
 * text and the button press back to it. If there is no network to offer, a hint replaces the form.
 */
import { StyleSheet, View } from 'react-native'
import type { GasStatus } from '../../api/wallet'
import { stablecoinAt } from '../../chains/stablecoinAt'
import { comparableAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { OneLine, Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { centred, color, ff, S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { useBalanceFormat } from '../TotalValue'
import { useRecharge } from './useRecharge'

/**
 * onDone goes to useRecharge unchanged. GasPack passes its reload here, which refreshes the
 * balance, the pending top-ups and the ledger together.
 */
type Props = { status: GasStatus; onDone: () => Promise<void> }

export function RechargeCard({ status, onDone }: Props) {
  const t = useT()
  const formatHeld = useBalanceFormat()
  // Must stay above the early return, like the other hooks. React needs the same hooks on each
  // render, and the list of chains can change between empty and filled.
  const draft = useRecharge(status, onDone)
  // token and to can be missing. Without a token the symbol is left blank, and without a recipient
  // a red notice takes the place of the address. That notice is only text: draft.ready alone
  // decides whether the button can be pressed.
  const { chains, tokens, token, to, available, progress } = draft

  if (chains.length === 0) {
    return (
      <View style={S.card}>
        <Text style={S.emptyText}>{t('暂无可充值的网络,请确认钱包已创建对应链地址。')}</Text>
      </View>
    )
  }

  // The presets and the button for the full amount write into the same typed amount as the
  // keyboard, so the draft has one source for it. The full amount is the exact text of available,
  // while the label above the field shows it formatted, so the two can differ in their digits.
  // progress is a source text that gets translated here, and the live region lets a screen reader
  // announce its changes.
  return (
    <View style={S.card}>
      <Text style={styles.title}>{t('充值到费包')}</Text>
      <Text style={S.label}>{t('网络')}</Text>
      <ChoiceChips options={chains} chosen={draft.chain} onChoose={draft.setPickedChain} />
      <Text style={styles.label}>{t('币种')}</Text>
      <ChoiceChips
        options={tokens.map(({ symbol }) => ({ key: symbol, label: symbol }))}
        chosen={token?.symbol ?? ''}
        onChoose={draft.setPickedSymbol}
      />
      {/* Show the contract, because the service names the tokens and could show an expensive one under a cheap one's name. */}
      {!!token?.address && !stablecoinAt(token.address) && (
        <Text style={[styles.small, { marginTop: 8, marginBottom: 0 }]}>
          {`${t('合约地址')}: ${comparableAddress(token.address)} · ${t('未验证')}`}
        </Text>
      )}
      <View style={styles.amountHead}>
        <Text style={S.label}>{t('金额')}</Text>
        <Text style={S.label}>
          {`${t('可用')} ${formatHeld(available, 4)} ${token?.symbol ?? ''}`}
        </Text>
      </View>
      <TextInput
        style={S.input}
        value={draft.typedAmount}
        onChangeText={draft.setTypedAmount}
        keyboardType="decimal-pad"
        placeholder={t('输入充值金额')}
        aria-label={t('金额')}
        testID="recharge-amount"
      />
      <View style={styles.presets}>
        {draft.presets.map((preset) => (
          <Preset
            key={preset}
            label={String(preset)}
            onPress={() => draft.setTypedAmount(String(preset))}
          />
        ))}
        {available !== '0' && (
          <Preset label={t('全部')} onPress={() => draft.setTypedAmount(available)} />
        )}
      </View>
      <Text style={[styles.small, { color: color.text }]}>
        {t('充进来的钱只能用来付网络费,不能提取。')}
      </Text>
      {to ? (
        <Text style={styles.small}>
          {`${t('收款(平台费包地址)')}: `}
          <Text style={{ fontFamily: ff.mono, fontSize: 12 }}>{comparableAddress(to)}</Text>
        </Text>
      ) : (
        <Text style={[styles.small, S.red]}>{t('该网络收款地址未配置,暂无法充值')}</Text>
      )}
      <GradientButton
        label={t('充值')}
        disabled={!draft.ready}
        loading={draft.busy}
        onPress={() => void draft.recharge()}
      />
      {!!progress && (
        <Text style={[styles.small, styles.centred]} accessibilityLiveRegion="polite">
          {t(progress)}
        </Text>
      )}
      <Text style={[styles.small, { marginTop: 12, marginBottom: 0 }]}>
        {t(
          '充值即在钱包内发起一笔到平台地址的转账并签名;这笔的网络手续费由平台免费垫付。到账以链上核实为准。',
        )}
      </Text>
    </View>
  )
}

/**
 * The chip is at least 32 high, and the slop adds 6 above and 6 below, for a touch height of 44.
 */
const Preset = ({ label, onPress }: { label: string; onPress: () => void }) => (
  <Touch style={styles.preset} hitSlop={{ top: 6, bottom: 6 }} onPress={onPress}>
    <OneLine style={{ fontSize: 13, color: color.blueInk }}>{label}</OneLine>
  </Touch>
)

/**
 * Shared styles are spread first, so the values after them win. The centred entry, meant for the
 * progress text, is separate from the imported centred that preset spreads. It has to follow small
 * in the style array to replace its bottom margin of 14 with 0.
 */
const styles = StyleSheet.create({
  title: { ...S.heading, marginBottom: 14 },
  label: { ...S.label, marginTop: 16 },
  amountHead: { flexDirection: 'row', justifyContent: 'space-between', gap: 12, marginTop: 16 },
  presets: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 10, marginBottom: 14 },
  preset: {
    ...centred,
    minWidth: 56,
    minHeight: 32,
    paddingHorizontal: 12,
    borderRadius: theme.radius.sm,
    backgroundColor: color.primaryTint,
  },
  small: { marginBottom: 14, fontSize: 12, lineHeight: 18, color: color.muted },
  centred: { marginTop: 10, marginBottom: 0, textAlign: 'center' },
})
