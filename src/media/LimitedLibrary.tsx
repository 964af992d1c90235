/*
 * Draws a four-column grid of library items, loaded page by page, and answers one pick request
 * through `_resolveMediaPicker`. The items come from `useLibraryPages`. A tap goes from a cell to
 * `choose`, which turns the item into a picked file and resolves the request with it, while a veil
 * covers the grid. The back button resolves the request as canceled. Resolving makes the host
 * clear the request, and that removes this component.
 */
import { Image } from 'expo-image'
import { memo, useEffect, useRef, useState } from 'react'
import { ActivityIndicator, FlatList, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { durationText } from '../format/times'
import { useT } from '../i18n/i18n'
import { mediaLibrary } from '../platform/mediaLibrary'
import type { LibraryItem } from '../platform/mediaLibrary.types'
import { useWindowWidth } from '../platform/useWindowWidth'
import { EmptyState, ErrorState, ListFooter } from '../ui/EmptyState'
import { HeaderAction, WalletHeader } from '../ui/headers'
import { Spinner } from '../ui/ScreenFrame'
import { Text } from '../ui/Text'
import { Touch } from '../ui/Touch'
import { centred, color, S } from '../ui/theme'
import {
  _materializeAsset,
  _resolveMediaPicker,
  type MediaPickResult,
  type PickRequest,
} from './pickFromLibrary'
import { useLibraryPages } from './useLibraryPages'

const COLUMNS = 4

/** Shows the photos or videos that the user has selected for the app. */
export function LimitedLibrary({ request }: { request: PickRequest }) {
  const t = useT()
  const insets = useSafeAreaInsets()
  // Each cell also has a margin of 1 on both sides. For a width of 390, `side` is floor(380 / 4) =
  // 95, and four cells take 4 × 97 = 388, so a row fits.
  const side = Math.floor((useWindowWidth() - 10) / COLUMNS)
  const { items, status, refresh, loadMore } = useLibraryPages(request.mediaType)
  const [busy, setBusy] = useState(false)
  // A ref changes at once, but `busy` only with the next render, so this is what stops a quick
  // second tap. It is not reset, because one choice ends the request.
  const choosing = useRef(false)
  const open = useRef(true)
  useEffect(
    () => () => {
      // Runs on unmount, which also happens when the host gives a new request another key.
      open.current = false
    },
    [],
  )

  const manage = async () => {
    try {
      // `changeSelection` is optional. Without it, this only reads the list again. If it fails,
      // the list stays as it was.
      await mediaLibrary.changeSelection?.(request.mediaType)
      await refresh()
    } catch {
      console.warn('[MediaPickerHost] change selection failed')
    }
  }

  const choose = async (item: LibraryItem) => {
    if (choosing.current) return
    choosing.current = true
    setBusy(true)
    // Both outcomes become a result, so a failure still answers the caller, as a cancellation.
    const result = await _materializeAsset(item, request).then(
      (media): MediaPickResult => ({ status: 'ok', assets: [media] }),
      (): MediaPickResult => ({ status: 'canceled' }),
    )
    // A new request may have replaced this one.
    if (open.current) _resolveMediaPicker(result)
  }

  const body = () => {
    if (status === 'loading') return <Spinner />
    // Checked before the empty list, so that a failed first load offers a retry. `moreFailed`
    // passes both checks and keeps the loaded items on screen.
    if (status === 'failed') {
      return <ErrorState text={t('照片读取失败,请重试')} onRetry={refresh} />
    }
    if (items.length === 0) {
      return <EmptyState text={t('暂无可显示的照片')} action={t('选择照片')} onPress={manage} />
    }
    return (
      <FlatList
        data={items}
        numColumns={COLUMNS}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => <Cell item={item} side={side} onPress={choose} />}
        initialNumToRender={24}
        maxToRenderPerBatch={24}
        windowSize={7}
        removeClippedSubviews
        onEndReachedThreshold={0.6}
        onEndReached={() => {
          // After a failed page, scrolling does not request it again. The footer has `loadMore`
          // too.
          if (status !== 'moreFailed') void loadMore()
        }}
        ListFooterComponent={<ListFooter pages={{ status, loadMore }} />}
      />
    )
  }

  return (
    <View style={[S.screen, { paddingTop: insets.top }]}>
      <WalletHeader
        title={t('已授权的照片')}
        onBack={() => _resolveMediaPicker({ status: 'canceled' })}
        backText={t('取消')}
        right={<HeaderAction label={t('管理')} onPress={() => void manage()} />}
      />
      <Text style={styles.hint}>
        {t('你仅授权了部分照片,这里只会显示这些。点「管理」可增减授权范围。')}
      </Text>
      {body()}
      {busy && (
        <View style={styles.veil}>
          <ActivityIndicator size="large" color="#fff" />
        </View>
      )}
    </View>
  )
}

/**
 * The comparison in `Cell` ignores `onPress`, so a cell may keep the `choose` of an earlier
 * render. That works because `choose` depends on refs, a state setter and a `request` that stays
 * the same while the grid is mounted.
 */
type CellProps = { item: LibraryItem; side: number; onPress: (item: LibraryItem) => void }

// Renders again only if its own item changes, not for every new page.
const Cell = memo(
  function Cell({ item, side, onPress }: CellProps) {
    // Takes only the first `item.uri`. Later, only `tryLocalFile` changes it.
    const [uri, setUri] = useState(item.uri)
    const isRequested = useRef(false)

    const tryLocalFile = async () => {
      // Allows one attempt per mounted cell. Without it, a local file that also fails to display
      // would call `onError` again and again.
      if (isRequested.current) return
      isRequested.current = true
      const file = await mediaLibrary.localFile(item).catch(() => null)
      if (file) setUri(file)
    }

    return (
      <Touch onPress={() => onPress(item)} testID="media-cell">
        <Image
          alt=""
          source={uri}
          recyclingKey={item.id}
          cachePolicy="memory-disk"
          contentFit="cover"
          onError={() => void tryLocalFile()}
          style={{ width: side, height: side, margin: 1, backgroundColor: color.surface2 }}
        />
        {item.duration > 0 && <Text style={styles.duration}>{durationText(item.duration)}</Text>}
      </Touch>
    )
  },
  (before, after) => before.item === after.item && before.side === after.side,
)

const styles = StyleSheet.create({
  hint: {
    paddingHorizontal: 16,
    paddingBottom: 10,
    fontSize: 13,
    lineHeight: 19,
    color: color.muted,
  },
  duration: {
    position: 'absolute',
    end: 5,
    bottom: 4,
    fontSize: 11,
    color: '#fff',
    textShadowColor: '#000',
    textShadowRadius: 3,
  },
  veil: { ...StyleSheet.absoluteFill, ...centred, backgroundColor: 'rgba(0,0,0,0.55)' },
})
