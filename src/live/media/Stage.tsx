/*
 * Picks the view that fits the kind of media and puts a frame around it. Inline, that is a card
 * with a head holding the title and the report and full screen buttons. In full screen, documents
 * and videos fill the space with a small title floating above them, while audio keeps its card.
 * Which buttons appear depends on which callbacks the caller passes.
 */
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { MediaItem, PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { PGlyph } from '../ui/LiveGlyph'
import { AudioCard } from './AudioCard'
import { PdfStage } from './PdfStage'
import { mediaGlyph } from './playerRules'
import { stageLook } from './stageLook'
import { VideoStage } from './VideoStage'

/**
 * The shape of the stage for videos, and for documents that don't give their own.
 */
const WIDE = 16 / 9

type Props = {
  snapshot: PlayerSnapshot
  canControl: boolean
  presenterName?: string
  /**
   * Left out by the full screen copy of the stage, which then has no button to open itself again.
   */
  onFull?: () => void
  onReport?: () => void
  fullscreen?: boolean
}

/** Media that all members watch together. */
export function Stage({ snapshot, canControl, fullscreen = false, ...props }: Props) {
  const { media } = snapshot
  if (!media) return null
  // Every kind other than document and video is treated as audio here, in line with the last
  // branch of the view below.
  const isAudio = media.kind !== 'pdf' && media.kind !== 'video'
  // The document view is keyed by media id, so a page a member chose in one document can't carry
  // over to the next. The other two views take no key and stay mounted when the item changes
  // within their kind.
  const view =
    media.kind === 'pdf' ? (
      <PdfStage key={media.id} snapshot={snapshot} media={media} canControl={canControl} />
    ) : media.kind === 'video' ? (
      <VideoStage snapshot={snapshot} />
    ) : (
      <AudioCard snapshot={snapshot} canControl={canControl} />
    )

  // Audio falls through to the card even in full screen, because its view has a fixed height of 92
  // and wouldn't fill the space.
  if (fullscreen && !isAudio) {
    return (
      <View style={{ flex: 1 }}>
        {view}
        <FloatingTitle media={media} presenterName={props.presenterName} />
      </View>
    )
  }
  // Uses || on purpose of the fallback: a document whose aspect is missing or 0 gets 16:9 as well,
  // since 0 can't serve as a ratio. The maximum height in the styles still limits tall pages.
  const aspectRatio = (media.kind === 'pdf' && media.aspect) || WIDE
  return (
    <View testID="stage" style={styles.card}>
      <StageHead media={media} {...props} onFull={isAudio ? undefined : props.onFull} />
      <View style={isAudio ? { height: 92 } : [styles.view, { aspectRatio }]}>{view}</View>
    </View>
  )
}

type TitleProps = Pick<Props, 'presenterName'> & { media: MediaItem }
type HeadProps = TitleProps & Pick<Props, 'onFull' | 'onReport'>

/**
 * The head of the card. For audio the caller replaces onFull with undefined, so no full screen
 * button appears even if one was offered.
 */
function StageHead({ media, presenterName, onFull, onReport }: HeadProps) {
  const t = useT()
  return (
    <View style={styles.head}>
      <PGlyph name={mediaGlyph(media.kind)} size={16} />
      <Title media={media} presenterName={presenterName} />
      {onReport && (
        <Touch hitSlop={8} onPress={onReport}>
          <Text style={styles.link}>{t('举报')}</Text>
        </Touch>
      )}
      {onFull && (
        <Touch aria-label={t('全屏')} hitSlop={13} onPress={onFull}>
          <PGlyph name="full" size={18} />
        </Touch>
      )}
    </View>
  )
}

/**
 * The insets are added to the margins to clear a notch or status bar: a top inset of 47 puts the
 * title at 55. It ignores touches, so zooming still works on the picture beneath it.
 */
function FloatingTitle({ media, presenterName }: TitleProps) {
  const { top, left } = useSafeAreaInsets()
  return (
    <View style={[styles.floating, { top: top + 8, marginStart: left + 12 }]}>
      <PGlyph name={mediaGlyph(media.kind)} size={14} />
      <Title media={media} presenterName={presenterName} />
    </View>
  )
}

/**
 * Returns a fragment, so the title and name become direct children of the caller's row and share
 * its layout. The title shrinks first to make room, and an empty name draws nothing.
 */
function Title({ media, presenterName }: TitleProps) {
  return (
    <>
      <OneLine style={styles.title}>{media.title}</OneLine>
      {!!presenterName && <OneLine style={styles.presenter}>{presenterName}</OneLine>}
    </>
  )
}

const styles = StyleSheet.create({
  card: stageLook.card,
  head: { ...stageLook.head, minHeight: 36 },
  title: { flexShrink: 1, flexGrow: 1, fontSize: 13, fontWeight: '600', color: '#fff' },
  presenter: { maxWidth: 110, fontSize: 12, color: 'rgba(255,255,255,0.7)' },
  link: stageLook.link,
  view: {
    flexShrink: 1,
    width: '100%',
    maxHeight: 340,
    alignSelf: 'center',
    backgroundColor: '#000',
  },
  floating: {
    position: 'absolute',
    start: 0,
    // The close button is on the other side.
    marginEnd: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: 999,
    backgroundColor: 'rgba(0,0,0,0.45)',
    pointerEvents: 'none',
  },
})
