/*
 * Lists the addresses derived from a phrase, grouped by chain, and hands the ones to import to the
 * parent. A row is ticked if its key is in the selection or if `isChoice` says there is nothing to
 * choose. The same test filters the list on confirmation, so the ticked rows are exactly the ones
 * passed on. The selection is kept here, and the parent learns of it only through `onConfirm`.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { Tick } from '../../ui/Tick'
import { color, ff, inRow, S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { cardText } from '../sheetKit'
import { candidateKey, type ImportCandidate, isChoice, shownAddress } from './importCandidate'

/** Order of the groups by chain family. Others come first. */
const order = ['EVM', 'TRX', 'SOL', 'BTC']

/**
 * Names by `subtype`. Entries with a `form` are translated and shown with the typical start of
 * such an address; the others are wallet names and shown as they are.
 */
const kinds: Record<string, { text: string; form?: string }> = {
  p2pkh: { text: '传统地址', form: '1…' },
  p2sh: { text: '兼容隔离见证', form: '3…' },
  p2wpkh: { text: '原生隔离见证', form: 'bc1q…' },
  p2tr: { text: 'Taproot', form: 'bc1p…' },
  sol_0_0: { text: 'Phantom / OKX' },
  sol_0: { text: 'Solflare / Ledger' },
}

function groupsOf(candidates: ImportCandidate[]) {
  const groups = new Map<string, ImportCandidate[]>()
  for (const candidate of candidates) {
    // Taproot addresses have a family of their own but belong under the Bitcoin heading.
    const family = candidate.family === 'BTC_TR' ? 'BTC' : candidate.family
    groups.set(family, [...(groups.get(family) ?? []), candidate])
  }
  // A family missing from `order` gets -1, which puts it before EVM at 0. SOL against EVM gives 2
  // - 0, a positive number, so EVM comes first.
  return [...groups].sort(([a], [b]) => order.indexOf(a) - order.indexOf(b))
}

type Props = {
  candidates: ImportCandidate[]
  /** Keys of the initially selected candidates. */
  initialSelected: ReadonlySet<string>
  onConfirm: (chosen: ImportCandidate[]) => void
  onBack: () => void
}

/** Lets the user select the addresses of their old wallet among all addresses of a phrase. */
export function ImportAddressPicker({ candidates, initialSelected, onConfirm, onBack }: Props) {
  const t = useT()
  // The prop only counts on the first render; changing it later doesn't reset the user's ticks.
  const [selected, setSelected] = useState(initialSelected)

  // Candidates without a choice are ticked whatever the set holds, so confirming can't drop them.
  const isTicked = (candidate: ImportCandidate) =>
    !isChoice(candidate) || selected.has(candidateKey(candidate))

  const toggle = (candidate: ImportCandidate) => {
    // A copy is needed because React skips the update if it gets the same set again.
    const next = new Set(selected)
    // `delete` returns false if the key wasn't there, so this one call either unticks the
    // candidate or shows that it has to be added.
    if (!next.delete(candidateKey(candidate))) next.add(candidateKey(candidate))
    setSelected(next)
  }

  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('选择要导入的地址')}</Text>
      <Text style={cardText.hint}>
        {t(
          '已自动勾选有资产的地址。比特币可有多种地址类型、Solana 有多种派生方式,请核对与你原钱包一致。',
        )}
      </Text>
      {groupsOf(candidates).map(([family, members]) => (
        <View key={family} style={styles.group}>
          <Text style={S.label}>{family === 'BTC' ? 'Bitcoin' : family}</Text>
          {members.map((candidate) => (
            <CandidateRow
              key={candidateKey(candidate)}
              candidate={candidate}
              ticked={isTicked(candidate)}
              onPress={isChoice(candidate) ? () => toggle(candidate) : undefined}
            />
          ))}
        </View>
      ))}
      <GradientButton
        label={t('导入所选地址')}
        onPress={() => onConfirm(candidates.filter(isTicked))}
        testID="import-selected"
      />
      <LinkButton label={t('返回上一步')} onPress={onBack} />
    </View>
  )
}

function CandidateRow(props: {
  candidate: ImportCandidate
  ticked: boolean
  /** Absent for addresses that are always imported. */
  onPress?: () => void
}) {
  const t = useT()
  const { candidate, ticked, onPress } = props
  const { family, subtype, hasBalance, used, balanceText, tokenCount } = candidate
  // An unknown subtype is shown under its raw name, and a missing or empty one under the family,
  // such as `EVM`.
  const kind = kinds[subtype ?? ''] ?? { text: subtype || family }
  // The fallback for a balance without `balanceText`. A `tokenCount` of 3 gives the text with the
  // number; 0 or no count gives the plain remark that there is a balance.
  const funds = tokenCount ? fmtT(t('{n} 种代币'), { n: tokenCount }) : t('有余额')

  return (
    <Pressable
      onPress={onPress}
      disabled={!onPress}
      role="checkbox"
      aria-checked={ticked}
      style={({ pressed }) => [styles.row, ticked && styles.rowOn, pressed && { opacity: 0.7 }]}
    >
      <Tick on={ticked} color={onPress ? undefined : '#9AA1B2'} />
      <View style={{ flex: 1 }}>
        <View style={styles.head}>
          <Text style={styles.kind}>
            {kind.form ? `${t(kind.text)} (${kind.form})` : kind.text}
          </Text>
          {hasBalance ? (
            <Text style={styles.funds}>{balanceText ?? funds}</Text>
          ) : (
            used && <Text style={S.hint}>{t(onPress ? '用过' : '总会导入')}</Text>
          )}
        </View>
        <Text style={styles.address}>{shownAddress(candidate)}</Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  group: { marginBottom: 14, gap: 8 },
  row: {
    ...inRow,
    gap: 12,
    padding: 12,
    borderRadius: theme.radius.md,
    borderWidth: 1,
    borderColor: color.border,
  },
  rowOn: { borderColor: color.primary, backgroundColor: color.primaryTint },
  head: { ...inRow, gap: 8 },
  kind: { flex: 1, fontFamily: ff.bodySemi, fontSize: 14, color: color.text },
  funds: { fontFamily: ff.bodySemi, fontSize: 13, color: color.greenInk },
  address: { fontFamily: ff.mono, fontSize: 12, color: color.muted, marginTop: 3 },
})
