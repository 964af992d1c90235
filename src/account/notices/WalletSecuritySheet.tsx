/*
 * Shows the open notices as cards in a sheet that its parent opens and closes. A tap on a card is
 * passed up through the parent's callback, and the parent reports back whether a backup is
 * running. The texts come from the shared notice copy, so the cards and the strip use the same
 * wording. Once no notice is left, the sheet asks to be closed.
 */
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { fmtT, joinList, useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { useSession } from '../session'
import type { WalletNotice } from './computeNotices'
import { NoticeBadge } from './NoticeBadge'
import { copyOf, labelIn } from './noticeCopy'
import { useWalletNotices } from './useWalletNotices'

type Props = {
  visible: boolean
  onClose: () => void
  /** Runs the action of a notice. */
  run: (notice: WalletNotice) => void
  /**
   * Only the recovery card shows this state. A set of wallets yields at most one such notice, so a
   * single card spins.
   */
  busy: 'backup' | null
}

/** Lists all notices with explanations, including snoozed ones. */
export function WalletSecuritySheet({ visible, onClose, run, busy }: Props) {
  const t = useT()
  const { all, canSnooze, snoozed, snooze } = useWalletNotices()
  // Counts the full list rather than the visible one, so putting reminders off doesn't make the
  // sheet look finished.
  const isDone = all.length === 0

  // Finishing the last task would leave an open sheet with a count of 0. Closing changes the
  // parent's state, so it belongs in an effect and not in the render. The check of visible stops
  // further calls once the parent has closed it.
  useEffect(() => {
    if (visible && isDone) onClose()
  }, [visible, isDone, onClose])

  return (
    <Sheet
      scroll
      visible={visible}
      onClose={onClose}
      title={t('钱包安全')}
      foot={
        canSnooze &&
        !snoozed && (
          <LinkButton
            quiet
            label={t('3 天后再提醒备份')}
            onPress={() => {
              snooze()
              // Needed in addition to the effect above: snoozed notices stay in the list, so it
              // doesn't become empty.
              onClose()
            }}
          />
        )
      }
    >
      <Text style={styles.count}>{fmtT(t('{n} 项待处理'), { n: all.length })}</Text>
      <View style={{ gap: 10 }}>
        {all.map((notice) => (
          <NoticeCard
            key={notice.key}
            notice={notice}
            isBusy={notice.kind === 'recovery' && busy === 'backup'}
            besidesRecovery={all.some(({ kind }) => kind === 'recovery')}
            onPress={() => run(notice)}
          />
        ))}
      </View>
    </Sheet>
  )
}

function NoticeCard(props: {
  notice: WalletNotice
  isBusy: boolean
  /** Also explains the recovery code, because many users confuse it with a recovery phrase. */
  besidesRecovery: boolean
  onPress: () => void
}) {
  const { notice, isBusy, besidesRecovery, onPress } = props
  const t = useT()
  const labelOf = labelIn(useSession((session) => session.wallets))
  // The labels need the full list of wallets to detect equal names. Two wallets called "Main" with
  // the IDs 3 and 7 become "Main #3" and "Main #7".
  const { title, desc, btn } = copyOf(notice, t, labelOf)

  // The title of a seed notice already contains the wallet's name, so the line of names is left
  // out there. A recovery title has at most a number, so the names follow below it.
  return (
    <View style={styles.card}>
      <View style={styles.cardHead}>
        <NoticeBadge kind={notice.kind} />
        <View style={{ flex: 1, gap: 2 }}>
          <Text style={styles.cardTitle}>{title}</Text>
          {notice.kind !== 'seed' && (
            <Text numberOfLines={2} style={styles.names}>
              {joinList(notice.walletIds.map(labelOf))}
            </Text>
          )}
        </View>
      </View>
      <Text style={styles.desc}>{desc}</Text>
      {notice.kind === 'seed' && besidesRecovery && (
        <Text style={[styles.note, { color: tc.warnText, backgroundColor: tc.warnBg }]}>
          {t('恢复码用于在本 App 里找回;助记词在任何钱包 App 都能导入。两者不能互相替代。')}
        </Text>
      )}
      <GradientButton label={btn} height={42} loading={isBusy} onPress={onPress} />
    </View>
  )
}

/**
 * "overflow" clips the note's background to its rounded corners, which a text on iOS doesn't do by
 * radius alone.
 */
const styles = StyleSheet.create({
  count: { fontSize: 13, marginTop: -8, marginBottom: 12, color: tc.sub },
  card: { borderRadius: TR.radius.card, padding: 14, gap: 10, backgroundColor: tc.surface },
  cardHead: { ...inRow, gap: 10 },
  cardTitle: { fontSize: 15, fontWeight: '700', color: tc.text },
  names: { fontSize: 12, color: tc.sub },
  desc: { fontSize: 13, lineHeight: 19, color: tc.sub },
  note: {
    fontSize: 12,
    lineHeight: 18,
    padding: 10,
    borderRadius: TR.radius.sm,
    overflow: 'hidden',
  },
})
