/*
 * Shows one page of a document and decides whose page it is. The page normally comes from the
 * room's snapshot; a member without control can also step to another page, which is kept in local
 * state together with the snapshot version it was chosen under. The page in use feeds the picture,
 * the counter and the prefetch of the following page. Nothing here sends a command, so turning
 * pages on the stage never moves the room.
 */
import { Image } from 'expo-image'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MediaItem, PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred } from '../../ui/theme'
import { PGlyph } from '../ui/LiveGlyph'
import { pageCount, pageUrl } from './playerRules'
import { useRoomPage } from './useRoomPage'
import { ZoomImage } from './ZoomImage'

type Props = { snapshot: PlayerSnapshot; media: MediaItem; canControl: boolean }

/** A document on the stage. Other members can turn pages for themselves until the room turns one. */
export function PdfStage({ snapshot, media, canControl }: Props) {
  const t = useT()
  const pages = pageCount(media)
  const roomPage = useRoomPage(snapshot)
  // The version ties the choice to one state of the room. With { page: 4, version: 7 } page 4
  // stays up while the snapshot is at version 7; at version 8 the comparison below fails and the
  // room's page returns, without an effect to clear this state.
  const [ownPage, setOwnPage] = useState<{ page: number; version: number } | null>(null)
  // Stepping back to the room's page also ends this mode, so the return button disappears without
  // being pressed.
  const isOnOwnPage =
    !canControl && ownPage?.version === snapshot.version && ownPage.page !== roomPage
  const page = isOnOwnPage ? ownPage.page : roomPage

  // Clamped to 1..pages: on page 5 of 5, a next press asks for 6 and stores 5.
  const turnTo = (next: number) =>
    setOwnPage({ page: Math.min(pages, Math.max(1, next)), version: snapshot.version })

  // Null on the last page, so the effect has nothing to fetch there.
  const nextPage = page < pages ? pageUrl(media, page + 1) : null
  useEffect(() => {
    if (nextPage) void Image.prefetch(nextPage).catch(() => {}) // loads when it is shown
  }, [nextPage])

  return (
    <>
      <ZoomImage uri={pageUrl(media, page)} alt={`${page} / ${pages}`} />
      {!canControl && (
        <>
          <PageEdge side="prev" onPress={() => turnTo(page - 1)} />
          <PageEdge side="next" onPress={() => turnTo(page + 1)} />
        </>
      )}
      <Text style={styles.count}>{`${page} / ${pages}`}</Text>
      {isOnOwnPage && (
        <Touch onPress={() => setOwnPage(null)} style={styles.back}>
          <Text style={styles.backText}>{`${t('回到当前页')} · ${roomPage}/${pages}`}</Text>
        </Touch>
      )}
    </>
  )
}

function PageEdge({ side, onPress }: { side: 'prev' | 'next'; onPress: () => void }) {
  const t = useT()
  return (
    <Touch
      aria-label={t(side === 'prev' ? '上一页' : '下一页')}
      onPress={onPress}
      style={[styles.edge, side === 'prev' ? { start: 0 } : { end: 0 }]}
    >
      <View style={styles.turn}>
        <PGlyph name={side} size={16} />
      </View>
    </Touch>
  )
}

const dark = 'rgba(0,0,0,0.5)'

const styles = StyleSheet.create({
  edge: { ...centred, position: 'absolute', top: 0, bottom: 0, width: 52 },
  turn: { padding: 8, borderRadius: 16, backgroundColor: dark },
  count: {
    position: 'absolute',
    end: 8,
    bottom: 8,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 8,
    fontSize: 11,
    color: '#fff',
    backgroundColor: dark,
    pointerEvents: 'none',
  },
  back: {
    position: 'absolute',
    alignSelf: 'center',
    bottom: 36,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 999,
    backgroundColor: dark,
  },
  backText: { fontSize: 12, fontWeight: '600', color: '#fff' },
})
