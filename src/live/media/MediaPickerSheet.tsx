/*
 * Lets the user pick media from the library, or add it by link or upload first. Both ways end in
 * playItem, which settles the slot, hands the item to `onPlay` and closes the sheet. While
 * something is being added, requests to close the sheet or to change the tab are ignored, so the
 * work and its progress stay in view.
 */
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { MediaItem, PlayerConfig, PlayerSlot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { Sheet } from '../../ui/Sheet'
import { Tabs } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'
import { AddPanel } from './library/AddPanel'
import { LibraryList } from './library/LibraryList'
import { useAdding, type Work } from './library/useAdding'
import { useLibrary } from './library/useLibrary'

type Props = {
  visible: boolean
  onClose: () => void
  config: PlayerConfig | null
  onPlay: (item: MediaItem, slot: PlayerSlot) => void
}

const TABS = [
  { key: 'mine', label: '我的媒体' },
  { key: 'link', label: '添加链接' },
  { key: 'upload', label: '上传文件' },
] as const

/** Selects media for the room. */
export function MediaPickerSheet({ visible, onClose, config, onPlay }: Props) {
  const t = useT()
  const [chosen, setTab] = useState<(typeof TABS)[number]['key']>('mine')
  // Kept here and not in AddPanel, which is unmounted on the library's tab; the typed link
  // survives the switch.
  const [link, setLink] = useState('')
  const library = useLibrary(visible, config)
  // The reload is awaited before playing, so the library has been refreshed by the time an audio
  // item asks for its slot.
  const adding = useAdding(async (item) => {
    setTab('mine')
    await library.reload()
    playItem(item)
  })
  const isBusy = !!adding.progress
  const tabs = TABS.filter(
    ({ key }) => key === 'mine' || (key === 'link' ? config?.url : config?.upload),
  )
  // If the config no longer offers the chosen tab, the library is shown. `chosen` stays as it is,
  // so the tab comes back along with the config.
  const tab = tabs.some(({ key }) => key === chosen) ? chosen : 'mine'

  function playItem(item: MediaItem) {
    const play = (slot: PlayerSlot) => {
      onPlay(item, slot)
      onClose()
    }
    // Just audio leaves a choice of slot. Cancelling the question plays nothing and keeps the
    // sheet open.
    if (item.kind !== 'audio') return play('main')
    Alert.alert(item.title ?? '', t('放到哪里播放?'), [
      { text: t('取消'), style: 'cancel' },
      { text: t('背景音'), onPress: () => play('bgm') },
      { text: t('舞台'), onPress: () => play('main') },
    ])
  }

  return (
    <Sheet
      visible={visible}
      onClose={() => !isBusy && onClose()}
      title={t('媒体')}
      foot={adding.progress && <ProgressLine work={adding.progress} onCancel={adding.cancel} />}
    >
      <View style={{ marginBottom: 12 }}>
        <Tabs
          value={tab}
          onChange={(next) => !isBusy && setTab(next)}
          options={tabs.map(({ key, label }) => ({ key, label: t(label) }))}
        />
      </View>
      {tab === 'mine' || !config ? (
        <LibraryList library={library} onPick={playItem} />
      ) : (
        <AddPanel from={tab} config={config} adding={adding} link={link} setLink={setLink} />
      )}
    </Sheet>
  )
}

/**
 * `part` is a fraction: 0.256 gives 26%. Undefined means a step without a measure, which has
 * neither a percentage nor a cancel button; 0 still counts as measured and shows 0%.
 */
function ProgressLine({ work, onCancel }: { work: Work; onCancel: () => void }) {
  const t = useT()
  const { text, part } = work
  const hasPercent = part !== undefined
  return (
    <View role="status" style={styles.work}>
      <ActivityIndicator />
      <Text style={styles.workText}>
        {hasPercent ? `${text} ${Math.round(part * 100)}%` : text}
      </Text>
      {hasPercent && (
        <Touch hitSlop={10} onPress={onCancel}>
          <Text style={styles.cancel}>{t('取消')}</Text>
        </Touch>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  work: { ...inRow, gap: 10, paddingTop: 14 },
  workText: { flex: 1, fontSize: 13, color: color.text },
  cancel: { fontSize: 13, fontWeight: '600', color: color.redInk },
})
