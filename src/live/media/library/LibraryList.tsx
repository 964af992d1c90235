/*
 * Lists the user's saved media and lets them pick or delete an item. The library hook owns the
 * items and the removal; this list shows its status and passes the picked item to the caller.
 * Deleting asks first, and a failure is reported in a toast. No copy of the items is kept here, so
 * what is drawn follows the hook.
 */
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import type { MediaItem, MediaKind } from '../../../api/live'
import { useT } from '../../../i18n/i18n'
import { askToConfirm } from '../../../ui/dialogs'
import { OneLine, Text } from '../../../ui/Text'
import { besideKeyboard } from '../../../ui/TextInput'
import { Touch } from '../../../ui/Touch'
import { color, inRow } from '../../../ui/theme'
import { toast } from '../../../ui/toast'
import { PGlyph } from '../../ui/LiveGlyph'
import { mediaClock, mediaGlyph } from '../playerRules'
import type { useLibrary } from './useLibrary'

/**
 * Translation keys, not finished text: callers pass them through t. The add panel uses the same
 * labels for its segments, so a new kind of media needs an entry here for both.
 */
export const KIND_LABELS: Record<MediaKind, string> = { audio: '音频', video: '视频', pdf: '文档' }

type Props = { library: ReturnType<typeof useLibrary>; onPick: (item: MediaItem) => void }

/** The user's media library. */
export function LibraryList({ library, onPick }: Props) {
  const t = useT()
  const { status, items, remove } = library

  // Stops at a declined confirmation, before anything is removed. Callers discard the promise, so
  // a failed removal is caught here; otherwise it would end as an unhandled rejection with no
  // message to the user.
  const askRemove = async (item: MediaItem) => {
    // Keeps the style as the literal 'destructive' instead of widening it to string.
    const options = { style: 'destructive' } as const
    if (!(await askToConfirm(t('删除'), t('确定从媒体库删除?'), t('删除'), options))) return
    await remove(item).catch(() => toast(t('操作失败,请重试')))
  }

  // Has to come before the empty check, or a library that is still loading would be announced as
  // empty.
  if (status === 'loading') return <ActivityIndicator style={styles.note} />
  // Covers each status other than loading, as long as there are no items.
  if (!items.length) {
    return <Text style={styles.note}>{t('媒体库是空的,先添加链接或上传文件')}</Text>
  }
  return (
    <ScrollView style={styles.list} {...besideKeyboard}>
      {items.map((item) => (
        <Row
          key={item.id}
          item={item}
          onPick={() => onPick(item)}
          onRemove={() => void askRemove(item)}
        />
      ))}
    </ScrollView>
  )
}

type RowProps = { item: MediaItem; onPick: () => void; onRemove: () => void }

/**
 * Picking and deleting are two separate touch areas side by side, so pressing the bin doesn't also
 * pick the item.
 */
function Row({ item, onPick, onRemove }: RowProps) {
  const t = useT()
  const { kind, title, pages, durationMs, isLive } = item
  // Facts that don't apply come out falsy and are filtered away before joining. A document with 12
  // pages reads '文档 · 12 页', and a live audio stream without a duration reads '音频 · 直播流'. A
  // duration of 0 is dropped in the same way instead of being shown as 0.
  const details = [
    t(KIND_LABELS[kind]),
    kind === 'pdf' && pages ? `${pages} ${t('页')}` : durationMs && mediaClock(durationMs),
    isLive && t('直播流'),
  ]
  return (
    <View style={styles.row}>
      <Touch onPress={onPick} style={styles.pick}>
        <View style={styles.icon}>
          <PGlyph name={mediaGlyph(kind)} color={color.primary} />
        </View>
        <View style={{ flex: 1 }}>
          <OneLine style={styles.title}>{title}</OneLine>
          <Text style={styles.facts}>{details.filter(Boolean).join(' · ')}</Text>
        </View>
        <Text style={styles.action}>{t(kind === 'pdf' ? '展示' : '播放')}</Text>
      </Touch>
      <Touch aria-label={t('删除')} hitSlop={13} onPress={onRemove}>
        <PGlyph name="trash" size={18} color={color.muted} />
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  list: { maxHeight: 360 },
  note: { paddingVertical: 36, textAlign: 'center', fontSize: 13, color: color.muted },
  row: { ...inRow, gap: 14 },
  pick: { ...inRow, flex: 1, gap: 12, paddingVertical: 10 },
  icon: { padding: 10, borderRadius: 12, backgroundColor: color.primaryTint },
  title: { fontSize: 15, fontWeight: '600', color: color.text },
  facts: { marginTop: 2, fontSize: 12, color: color.muted },
  action: { fontSize: 14, fontWeight: '600', color: color.blueInk },
})
