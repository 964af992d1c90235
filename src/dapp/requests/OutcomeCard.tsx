/*
 * Draws a card with the effects of a transaction: what comes in, what goes out, what is approved,
 * and who receives it. The card is a spinner until the outcome arrives, then one block for each
 * line, followed by the recipients. Addresses within a line and those of recipients go through the
 * same component, which decides whether to show them whole or shortened. That choice is the card's
 * only state; the rest follows from the props.
 */
import { type ReactNode, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { pickColor } from '../../chains/catalogue'
import { logoUrl, tokenLogoByContract } from '../../chains/logos'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { formatCostDollars } from '../../format/figures'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { ff, inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { spenderName } from '../../wallet/config/knownSpenders'
import { UnverifiedTag } from '../../wallet/UnverifiedTag'
import { AddressValue } from './DetailRow'
import type { Outcome, OutcomeLine } from './outcome'

type Props = {
  chain: string
  /** Undefined while the transaction is being simulated. */
  outcome: Outcome | undefined
  /** Whether the user has to tick that the risks were read. */
  isRisky: boolean
}

/**
 * These are source texts, translated by t() while rendering, so that the table can stay outside
 * the component.
 */
const LABELS = { in: '收到', out: '支出', approval: '授权额度' }

/** Lists losses, gains, recipients and approvals. */
export function OutcomeCard({ chain, outcome, isRisky }: Props) {
  const t = useT()
  // The defaults let the code below map over both lists while the outcome is still undefined.
  const { lines = [], recipients = [], isKnown, isExchange } = outcome ?? {}
  // An unknown outcome without lines hides the whole card, even if it has recipients. A known
  // outcome without lines stays, and says that no balance change was found.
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
        // The index is a stable key, because lines never move, and two may be equal.
        <Line key={`${index} ${line.token}`} chain={chain} line={line} isRisky={isRisky} />
      ))}
      {recipients.map((address) => (
        <Party key={address} label={t('收款地址')} address={address} isCollapsed={isExchange} />
      ))}
    </View>
  )
}

type LineProps = { chain: string; line: OutcomeLine; isRisky: boolean }

function Line({ chain, line, isRisky }: LineProps) {
  const t = useT()
  // The dollar figure is left out only if usd is undefined, so 0 is still shown. Figures below
  // 0.01 go without the "≈" in front.
  const { kind, amount, symbol, token, isVerified, spender, isRevoked, usd } = line
  // The symbol picks the picture only if the line has no contract. An unverified token gets no
  // picture at all, just its first letter, and its contract address below.
  const picture = token ? tokenLogoByContract(chain, token) : logoUrl(symbol)
  // An approval is red unless it is revoked, whatever the risk. An outgoing amount is red only in
  // a risky transaction, and an incoming one keeps the text colour.
  const isAlarming = (kind === 'approval' && !isRevoked) || (kind === 'out' && isRisky)
  return (
    <View style={{ gap: 4 }}>
      <View style={styles.line}>
        <LogoImage candidates={isVerified ? [picture] : []} size={28}>
          <Fallback text={symbol[0] ?? '?'} color={pickColor(symbol)} size={28} />
        </LogoImage>
        <Text style={{ flexShrink: 0, fontSize: 14, color: tc.sub }}>{t(LABELS[kind])}</Text>
        <View style={styles.figures}>
          <Text style={[styles.amount, { color: isAlarming ? tc.sell : tc.text }]}>{amount}</Text>
          {usd !== undefined && (
            <Text style={{ fontSize: 12, lineHeight: 16, color: tc.sub }}>
              {usd < 0.01 ? '' : '≈ '}
              {formatCostDollars(usd)}
            </Text>
          )}
        </View>
      </View>
      {!isVerified && token && (
        <Party label={t('代币合约地址')} address={token} isCollapsed tag={<UnverifiedTag />} />
      )}
      {spender && <Party label={t('授权给')} address={spender} isSpender={!isRevoked} />}
    </View>
  )
}

type PartyProps = {
  label: string
  address: string
  isSpender?: boolean
  /** Collapses the address to its ends. */
  isCollapsed?: boolean
  tag?: ReactNode
}

function Party({ label, address, isSpender, isCollapsed, tag }: PartyProps) {
  const t = useT()
  const known = spenderName(address)
  // An unknown spender starts with its full address, so that it can be compared. Known names and
  // addresses marked as collapsed start short. This is only the initial value: later changes of
  // the props do not alter it.
  const [showsAll, setShowsAll] = useState(!isCollapsed && !known)
  // For a revoked approval isSpender is false, so even an unknown address gets neither the
  // stranger label nor the warning.
  const isUnknownSpender = isSpender && !known
  const name = known ?? (isUnknownSpender ? t('陌生地址') : '')
  // Dropping the empty name avoids a dangling separator: a label without a name stays as it is,
  // and with one it becomes "label · name".
  const title = [label, name].filter(Boolean).join(' · ')
  const heading = <Text style={{ flexShrink: 1, fontSize: 13, color: tc.sub }}>{title}</Text>
  if (showsAll) {
    return (
      <View style={styles.party}>
        <View style={styles.head}>
          {heading}
          {tag}
        </View>
        <AddressValue address={address} warn={isUnknownSpender} />
      </View>
    )
  }
  // Expanding works one way, as nothing sets showsAll back to false. A tag takes the place of the
  // heading here, but the accessibility label still has the title and the full address.
  return (
    <Touch
      aria-label={`${title} ${address}`}
      hitSlop={6}
      onPress={() => setShowsAll(true)}
      style={styles.head}
    >
      {!tag && heading}
      <Text style={styles.ends}>{shortAddress(address)}</Text>
      {tag}
      <Icon name="chevron-down" size={14} color={tc.faint} />
    </Touch>
  )
}

/**
 * The automatic start margin pushes the figures to the end of the row, so amounts line up although
 * their labels differ in width.
 */
const styles = StyleSheet.create({
  card: { gap: 8, marginBottom: 4, padding: 12, borderRadius: TR.radius.card },
  // A long amount moves below its label.
  line: { ...inRow, flexWrap: 'wrap', columnGap: 12 },
  party: { gap: 2 },
  head: { ...inRow, gap: 8 },
  ends: { fontFamily: ff.mono, fontSize: 12, lineHeight: 18, color: tc.text },
  figures: {
    flexShrink: 1,
    minWidth: 0, // a very long amount wraps
    alignItems: 'flex-end',
    marginStart: 'auto',
  },
  amount: { textAlign: 'right', fontSize: 16, lineHeight: 22, fontWeight: '700' },
})
