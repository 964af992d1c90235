/*
 * Presents a token's security report in two independent sections: the checks with an optional
 * score, and the largest holders. Both accept a null report, but treat it differently. The checks
 * keep their title and show a spinner or a note, while the holders disappear entirely.
 */
import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { TokenSecurity } from '../../api/wallet'
import { formatPercent } from '../../format/figures'
import { bothEnds } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Heading, OneLine, Text } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { type TradePalette, tc } from '../../ui/tradePalette'

/**
 * A status other than 'good' or 'bad', including a missing one, gets the warning colour, so an
 * unknown result never looks like a pass.
 */
const colorOf = (status: string | undefined, tc: TradePalette) =>
  status === 'good' ? tc.buy : status === 'bad' ? tc.sell : tc.warnText

/**
 * `settled` matters only while there are no items: it decides between the spinner and the note
 * that nothing is available. Items are shown regardless of it.
 */
type Props = { report: TokenSecurity | null; settled: boolean }

/** The service's security report about the token's contract. */
export function Security({ report, settled }: Props) {
  const t = useT()
  // The badge tests for undefined and not for truthiness, so a score of 0 is still shown.
  const score = report?.certik?.score
  const items = report?.summary?.items ?? []

  return (
    <>
      <SectionTitle title={t('安全信息')}>
        {score !== undefined && (
          <View style={styles.badge}>
            <Text style={{ fontSize: 12, fontWeight: '700', color: tc.buyOnTint }}>
              {`CertiK ${Math.round(score)}`}
            </Text>
          </View>
        )}
      </SectionTitle>
      <View style={styles.items}>
        {items.map(({ key, status, label, value }) => (
          <View key={key} style={styles.item}>
            <View style={[styles.dot, { backgroundColor: colorOf(status, tc) }]} />
            <OneLine style={styles.label}>{label}</OneLine>
            <OneLine style={{ fontSize: 13, color: colorOf(status, tc) }}>{value}</OneLine>
          </View>
        ))}
      </View>
      {items.length === 0 &&
        (settled ? (
          <Text style={S.muted}>{t('安全信息暂不可用')}</Text>
        ) : (
          <ActivityIndicator color={color.primary} />
        ))}
    </>
  )
}

const SHOWN_HOLDERS = 10

/** The largest holders of a token. */
export function TopHolders({ report }: { report: TokenSecurity | null }) {
  const t = useT()
  // The defaults cover a null report as well as absent lists, so the code below can rely on
  // arrays.
  const { holders = [], lp_holders: pools = [] } = report?.raw ?? {}
  // Stands after `useT`, because hooks must run on every render.
  if (holders.length === 0) return null
  return (
    <>
      <SectionTitle title={t('持有人榜')} />
      {pools.some((holder) => holder.is_locked === 1) && (
        <Text style={styles.note}>{t('部分流动性已锁仓')}</Text>
      )}
      {holders.slice(0, SHOWN_HOLDERS).map(({ account, address, percent, is_locked }, index) => {
        // `||` also skips empty strings, so an empty account name falls back to the address.
        const holder = account || address || ''
        // `Number(null)` would be 0 and claim an empty share. NaN keeps a missing percentage
        // distinct from a real zero.
        const share = Number(percent ?? Number.NaN)
        // The position serves as the key when a holder has neither name nor address. Lock flags
        // are compared with the number 1, so a text "1" wouldn't count.
        return (
          <View key={holder || index} style={styles.holder}>
            <Text style={[styles.figure, { width: 24, color: color.muted }]}>{index + 1}</Text>
            <Text style={styles.figure}>{bothEnds(holder, 4, 4)}</Text>
            {is_locked === 1 && <Icon name="shield" size={12} color={color.muted} />}
            <Text style={[styles.figure, { marginStart: 'auto' }]}>{formatPercent(share)}</Text>
          </View>
        )
      })}
    </>
  )
}

/**
 * A basis of 45% fits two checks in a row but not three, and growing fills the rest. A last odd
 * check takes the full width.
 */
const styles = StyleSheet.create({
  badge: { borderRadius: 8, paddingHorizontal: 8, paddingVertical: 3, backgroundColor: tc.safeBg },
  items: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16 },
  item: { ...inRow, flexGrow: 1, flexBasis: '45%', gap: 6, paddingVertical: 6 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  label: { flex: 1, fontSize: 13, color: color.text },
  note: { marginBottom: 4, fontSize: 12, color: color.muted },
  holder: { ...inRow, gap: 6, paddingVertical: 8 },
  figure: { fontSize: 13, color: color.text },
})

export function SectionTitle({ title, children }: { title: string; children?: ReactNode }) {
  // `space-between` keeps the title at the start even without children.
  return (
    <View style={{ ...inRow, justifyContent: 'space-between', marginTop: 24, marginBottom: 8 }}>
      <Heading style={S.heading}>{title}</Heading>
      {children}
    </View>
  )
}
