/*
 * Shows the card for a screen shared in the room and decides whether its picture is received. The
 * card starts closed; a tap mounts `WatchedScreen`, whose `useScreenWatch` call asks for a viewer
 * place before it starts the stream. The answer 'full' comes back through `onRefused`, which
 * unmounts the picture and leaves the closed card with another hint. `FullScreenShare` is a second
 * view of the same stream and takes no place of its own.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ScreenShareState } from '../../../api/live'
import { fmtT, useT } from '../../../i18n/i18n'
import { OneLine, Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { inRow } from '../../../ui/theme'
import { LiveGlyph, PGlyph } from '../../ui/LiveGlyph'
import { stageLook } from '../stageLook'
import { ScreenVideo } from './ScreenVideo'
import { useScreenWatch } from './useScreenWatch'

type Props = {
  code: string
  screen: ScreenShareState
  sharerName: string
  isMine: boolean
  /** Another key restores the picture after it was shown in full screen. */
  generation: number
  onFull: () => void
}

/** The room's shared screen. It loads only after a tap. */
export function ScreenStage({ code, screen, sharerName, isMine, generation, onFull }: Props) {
  const t = useT()
  // The status lives here rather than in `WatchedScreen`, so it outlasts the remount that a new
  // `generation` causes, and the picture returns without another tap. After 'refused' a tap tries
  // again.
  const [status, setStatus] = useState<'closed' | 'watching' | 'refused'>('closed')
  // My own screen is not watched, even if the status is still 'watching' from someone else's
  // share.
  const isWatching = status === 'watching' && !isMine
  return (
    <View testID="screen-stage" style={styles.card}>
      <View style={styles.head}>
        <View style={styles.dot} />
        <OneLine style={styles.title}>
          {isMine ? t('你正在分享屏幕') : fmtT(t('{name} 正在分享屏幕'), { name: sharerName })}
        </OneLine>
        {isWatching && (
          <>
            <Touch hitSlop={8} onPress={() => setStatus('closed')}>
              <Text style={styles.link}>{t('收起')}</Text>
            </Touch>
            <Touch aria-label={t('全屏')} hitSlop={13} onPress={onFull}>
              <PGlyph name="full" size={18} />
            </Touch>
          </>
        )}
      </View>
      {isMine ? (
        <Text style={styles.hint}>
          {t('观众正在看你的手机屏幕。为避免画面重复,这里不显示预览。')}
        </Text>
      ) : isWatching ? (
        <WatchedScreen
          key={generation}
          code={code}
          screen={screen}
          onRefused={() => setStatus('refused')}
        />
      ) : (
        <View style={styles.closed}>
          <Touch onPress={() => setStatus('watching')} style={styles.watch}>
            <LiveGlyph name="screen" size={16} />
            <Text style={styles.watchText}>{t('观看画面')}</Text>
          </Touch>
          <Text style={styles.hint}>
            {t(status === 'refused' ? '观看人数已满,你仍可以收听语音' : '观看画面会消耗较多流量')}
          </Text>
        </View>
      )}
    </View>
  )
}

type WatchedProps = Pick<Props, 'code' | 'screen'> & { onRefused: () => void }

function WatchedScreen({ code, screen, onRefused }: WatchedProps) {
  // With a uid of 0, neither the hook nor `ScreenVideo` asks for a stream.
  const { screenUid: uid = 0, shareId } = screen
  // The object is new on each render, but the hook depends on its `code` and `shareId`, so only a
  // changed value starts the watch again.
  useScreenWatch({ uid, place: shareId ? { code, shareId } : undefined, onRefused })
  return (
    <View style={styles.video}>
      <ScreenVideo uid={uid} />
    </View>
  )
}

/** The shared screen in full screen, for users who already watch it. */
export function FullScreenShare({ uid }: { uid: number }) {
  // Unmounting turns the stream off for this uid, so the inline view has to mount again to turn it
  // back on.
  useScreenWatch({ uid })
  return <ScreenVideo uid={uid} />
}

const styles = StyleSheet.create({
  card: stageLook.card,
  head: { ...stageLook.head, minHeight: 38 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#FF4D5E' },
  title: { flex: 1, fontSize: 13, fontWeight: '600', color: '#fff' },
  link: stageLook.link,
  hint: {
    padding: 12,
    paddingTop: 2,
    fontSize: 12,
    lineHeight: 17,
    color: 'rgba(255,255,255,0.7)',
  },
  closed: { alignItems: 'center', paddingTop: 6 },
  watch: {
    ...inRow,
    gap: 6,
    marginBottom: 6,
    paddingHorizontal: 18,
    paddingVertical: 9,
    borderRadius: 999,
    backgroundColor: 'rgba(255,255,255,0.2)',
  },
  watchText: { fontSize: 14, fontWeight: '600', color: '#fff' },
  video: { flexShrink: 1, width: '100%', aspectRatio: 9 / 16, maxHeight: 360, alignSelf: 'center' },
})
