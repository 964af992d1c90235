/*
 * Draws the progress of making a private-key wallet as numbered rows, followed by the addresses
 * known so far. The parent owns the progress: `work` selects the list of phases, and the position
 * of `phase` in it decides which rows are done, active or waiting. During the balance lookup,
 * addresses that the user can choose between show a spinner.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { color, ff, inRow, S } from '../../ui/theme'
import type { WalletAddress } from '../session'
import { cardText } from '../sheetKit'
import { isChoice, shownAddress } from './importCandidate'
import { StepRow } from './ProgressStep'
import type { Phase } from './usePrivateKeyWallet'

/**
 * Typed by `Phase`, so a new phase doesn't compile until it has a title.
 */
const titles: Record<Phase, string> = {
  derive: '生成多链地址',
  probe: '查询链上余额(SOL / BTC)',
  register: '注册并保存钱包',
}

/**
 * The order must match the one in which the flow reports the phases, because rows before the
 * current one are shown as done.
 */
const phasesOf: Record<'create' | 'import', Phase[]> = {
  create: ['derive', 'register'],
  import: ['derive', 'probe', 'register'],
}

const subtypeLabels: Record<string, string> = {
  sol_0: 'SOL · Solflare',
  p2pkh: 'BTC · Legacy',
  p2sh: 'BTC · Nested',
  p2wpkh: 'BTC · SegWit',
  p2tr: 'BTC · Taproot',
}

/**
 * A missing or unlisted subtype falls back to the family: `sol_0_0` gives `SOL`. `BTC_TR` is
 * shortened to `BTC` there, while `p2tr` has a label of its own.
 */
const labelOf = ({ family, subtype = '' }: WalletAddress) =>
  subtypeLabels[subtype] ?? (family === 'BTC_TR' ? 'BTC' : family)

/** Shows the progress of creating or importing a private-key wallet, and its addresses. */
export function KeyProgressStep(props: {
  work: 'create' | 'import'
  phase: Phase
  addresses: WalletAddress[]
}) {
  const t = useT()
  const { work, phase, addresses } = props
  const phases = phasesOf[work]
  // An import in `probe` gives 1: row 0 is done, row 1 active, row 2 waiting. A phase outside the
  // list would give -1 and leave the rows waiting.
  const current = phases.indexOf(phase)
  const statusOf = (index: number) => {
    // `StepRow` takes a missing status as not started and dims the row.
    if (index > current) return undefined
    return index < current ? 'done' : 'active'
  }

  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t(work === 'create' ? '正在创建钱包' : '正在导入钱包')}</Text>
      {phases.map((row, index) => (
        <StepRow key={row} status={statusOf(index)} number={index + 1} title={t(titles[row])} />
      ))}
      {addresses.length > 0 && (
        <View style={styles.addresses}>
          <Text style={[cardText.small, { marginTop: 0 }]}>
            {fmtT(t('已生成 {n} 条链地址'), { n: addresses.length })}
          </Text>
          {addresses.map((address) => (
            <View key={address.address} style={styles.address}>
              <Text style={styles.family}>{labelOf(address)}</Text>
              <Text style={styles.text}>{shownAddress(address)}</Text>
              <View style={{ width: 16 }}>
                {phase === 'probe' && isChoice(address) && (
                  <ActivityIndicator size={14} color={color.primary} />
                )}
              </View>
            </View>
          ))}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  addresses: {
    gap: 10,
    marginTop: 10,
    paddingTop: 14,
    borderTopWidth: 1,
    borderTopColor: color.border,
  },
  address: { ...inRow, gap: 8 },
  family: { width: 110, fontFamily: ff.bodyMed, fontSize: 13, color: color.muted },
  text: { flex: 1, fontFamily: ff.mono, fontSize: 12, color: color.text },
})
