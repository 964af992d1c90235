import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { pickColor } from '../../chains/catalogue'
import { logoUrl, tokenLogoByContract } from '../../chains/logos'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { spenderName } from '../../wallet/config/knownSpenders'
import { UnverifiedTag } from '../../wallet/UnverifiedTag'
import { AddressValue } from './DetailRow'
import type { Outcome, OutcomeLine } from './outcome'

type Props = {
  chain: string
  /** Undefined while it is found out. */
  outcome: Outcome | undefined
}

const LABELS = { in: '收到', out: '支出', right: '授权额度' }

/** What the wallet gives and gets, who gets it, and what others may take from now on. */
export function OutcomeCard({ chain, outcome }: Props) {
  const t = useT()
  const tc = useTradeColors()
  const { lines = [], recipients = [], isKnown, isExchange } = outcome ?? {}
  if (outcome && !isKnown && lines.length === 0) return null
  return (
    <View style={[styles.card, { backgroundColor: tc.card }]} testID="balance-changes">
      <Text style={{ fontSize: 13, color: tc.sub }}>{t('余额变化')}</Text>
      {!outcome && (
        <View style={styles.line}>
          <ActivityIndicator color={tc.link} />
          <Text style={{ flex: 1, fontSize: 14, color: tc.sub }}>
            {t('正在模拟交易,核对金额…')}
          </Text>
        </View>
      )}
      {outcome && lines.length === 0 && (
        <Text style={{ fontSize: 14, lineHeight: 20, color: tc.text }}>
          {t('没有发现余额变化')}
        </Text>
      )}
      {lines.map((line, index) => (
        // Lines never move, and two may be alike.
        <Line key={`${index} ${line.token}`} chain={chain} line={line} />
      ))}
      {!isExchange &&
        recipients.map((address) => (
          <Party key={address} label={t('收款地址')} address={address} />
        ))}
    </View>
  )
}

function Line({ chain, line }: { chain: string; line: OutcomeLine }) {
  const t = useT()
  const tc = useTradeColors()
  const { kind, amount, symbol, token, isVerified, spender } = line
  const picture = token ? tokenLogoByContract(chain, token) : logoUrl(symbol)
  const colors = { in: isVerified ? tc.buy : tc.text, out: tc.sell, right: tc.sell }
  return (
    <>
      <View style={styles.line}>
        <LogoImage candidates={isVerified ? [picture] : []} size={34}>
          <Fallback text={symbol[0] ?? '?'} color={pickColor(symbol)} size={34} />
        </LogoImage>
        <Text style={{ flexShrink: 0, fontSize: 14, color: tc.sub }}>{t(LABELS[kind])}</Text>
        <Text style={[styles.amount, { color: colors[kind] }]}>{amount}</Text>
      </View>
      {!isVerified && token && (
        <Party label={t('代币合约地址')} address={token} tag={<UnverifiedTag />} />
      )}
      {spender && <Party label={t('授权给')} address={spender} isSpender />}
    </>
  )
}

type PartyProps = { label: string; address: string; isSpender?: boolean; tag?: ReactNode }

function Party({ label, address, isSpender, tag }: PartyProps) {
  const t = useT()
  const tc = useTradeColors()
  const known = spenderName(address)
  const isStranger = isSpender && !known
  const name = known ?? (isStranger ? t('陌生地址') : '')
  return (
    <View style={styles.party}>
      <View style={styles.head}>
        <Text style={{ flexShrink: 1, fontSize: 13, color: tc.sub }}>
          {[label, name].filter(Boolean).join(' · ')}
        </Text>
        {tag}
      </View>
      <AddressValue address={address} warn={isStranger} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10, marginTop: 6, marginBottom: 4, padding: 14, borderRadius: TR.radius.card },
  // A long amount goes below what it is about.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12 },
  party: { gap: 2 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  amount: {
    flexShrink: 1,
    minWidth: 0, // an even longer one breaks instead of running out of sight
    textAlign: 'right',
    marginStart: 'auto',
    fontSize: 16,
    lineHeight: 22,
    fontWeight: '700',
  },
})
