import { useEvent } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { type ComponentProps, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { applyChatAudioMode, inLiveSession } from '../voice/chatAudioMode'
import { Viewer, ViewerButton } from './viewerKit'

type Props = { url: string; onClose: () => void }

/** Plays a video in full screen. */
export function VideoViewer({ url, onClose }: Props) {
  const t = useT()
  const player = useVideoPlayer(url, (created) => {
    created.loop = false
    // Keeps a live room audible.
    if (inLiveSession()) created.audioMixingMode = 'mixWithOthers'
  })
  const { status } = useEvent(player, 'statusChange', { status: player.status })

  // Browsers play only elements that are already on the page.
  useEffect(() => player.play(), [player])
  useEffect(
    () => () => {
      if (inLiveSession()) void applyChatAudioMode(false)
    },
    [],
  )

  const retry = async () => {
    await player.replaceAsync(url)
    player.play()
  }

  return (
    <Viewer url={url} kind="video" isLoading={status === 'loading'} onClose={onClose}>
      <View style={styles.stage}>
        <VideoView
          // The hook and the view declare different types for the player.
          player={player as ComponentProps<typeof VideoView>['player']}
          contentFit="contain"
          nativeControls
          style={styles.video}
        />
      </View>
      {status === 'error' && (
        <ViewerButton label={t('加载失败,点击重试')} onPress={() => void retry()} />
      )}
    </Viewer>
  )
}

const styles = StyleSheet.create({
  stage: { ...StyleSheet.absoluteFill, bottom: 96 }, // the controls are above the button
  video: { width: '100%', height: '100%' },
})
