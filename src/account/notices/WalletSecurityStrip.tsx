/*
 * Shows the first visible notice as a strip with a shortcut to its action, and holds the sheet
 * that lists the rest. The strip owns the open state of the sheet and shares one runner of actions
 * with it, so a backup started from either shows as busy in both. Snoozing affects the strip but
 * not the content of the sheet.
 */
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { TR } from '../../ui/tradePalette'
import { useSession } from '../session'
import type { WalletNotice } from './computeNotices'
import { noticeColors } from './NoticeBadge'
import { copyOf, labelIn } from './noticeCopy'
import { useWalletActions } from './useWalletActions'
import { useWalletNotices } from './useWalletNotices'
import { WalletSecuritySheet } from './WalletSecuritySheet'

/** Shows only the notice that the wallet can't send from this phone. */
export const ViewOnlyStrip = () => {
  const { all } = useWalletNotices()
  // The view-only notice comes first when there is one, so looking at the first entry is enough.
  // The margins are inside the condition so that no gap remains without a strip.
  return all[0]?.kind === 'readonly' ? (
    <View style={{ marginTop: 16, marginHorizontal: 16 }}>
      <WalletSecurityStrip />
    </View>
  ) : null
}

/** Shows the most urgent notice in one line. A tap opens all of them. */
export function WalletSecurityStrip() {
  const t = useT()
  const { visible } = useWalletNotices()
  const { run, busy } = useWalletActions()
  const wallets = useSession((session) => session.wallets)
  const [open, setOpen] = useState(false)

  /** Close this sheet first. The action may open a screen or another sheet. */
  async function runFromSheet(notice: WalletNotice) {
    // A backup is the exception to closing first: the sheet stays open until it ends, so that its
    // card can show the spinner.
    if (notice.kind === 'recovery') await run(notice)
    setOpen(false)
    if (notice.kind !== 'recovery') await run(notice)
  }

  const sheet = (
    <WalletSecuritySheet
      visible={open}
      onClose={() => setOpen(false)}
      run={runFromSheet}
      busy={busy}
    />
  )
  const [first] = visible
  // Snoozing in the sheet can empty the visible notices while the sheet is open. Returning it here
  // keeps it mounted without the strip.
  if (!first) return sheet

  const { strip, btn } = copyOf(first, t, labelIn(wallets))
  const { background, text } = noticeColors(first.kind)
  const isBusy = first.kind === 'recovery' && busy === 'backup'

  // The left part opens the sheet, the right part runs the first notice directly. With three
  // visible notices the counter shows +2. The button has a spoken label because the spinner
  // replaces its text while a backup runs.
  return (
    <>
      <View style={[styles.strip, { backgroundColor: background }]}>
        <Touch onPress={() => setOpen(true)} style={styles.summary}>
          <Icon name={first.kind === 'readonly' ? 'warning' : 'shield'} size={16} color={text} />
          <OneLine style={[styles.text, { color: text }]}>{strip}</OneLine>
          {visible.length > 1 && (
            <View style={[styles.more, { borderColor: text }]}>
              <Text style={[styles.moreText, { color: text }]}>+{visible.length - 1}</Text>
            </View>
          )}
        </Touch>
        <Touch
          aria-label={btn}
          aria-busy={isBusy}
          disabled={isBusy}
          onPress={() => void run(first)}
          style={styles.action}
        >
          {isBusy ? (
            <ActivityIndicator size="small" color={text} />
          ) : (
            <Text style={[styles.actionText, { color: text }]}>{btn}</Text>
          )}
          <Icon name="chevron-right" size={14} color={text} />
        </Touch>
      </View>
      {sheet}
    </>
  )
}

/**
 * The strip has no vertical padding; its height comes from the two touch areas of at least 44. The
 * text takes the remaining width, so a long one can't push out the counter or the button.
 */
const styles = StyleSheet.create({
  strip: { ...inRow, gap: 8, paddingHorizontal: 12, borderRadius: TR.radius.chip },
  summary: { ...inRow, flex: 1, gap: 8, minHeight: 44 },
  text: { flex: 1, fontSize: 13, fontWeight: '600' },
  more: { borderWidth: 1, borderRadius: TR.radius.sm, paddingHorizontal: 6, paddingVertical: 1 },
  moreText: { fontSize: 11, fontWeight: '700' },
  action: { ...inRow, gap: 2, minHeight: 44 },
  actionText: { fontSize: 13, fontWeight: '700' },
})
