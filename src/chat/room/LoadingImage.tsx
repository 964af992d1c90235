/*
 * Shows a remote picture in a box of given size, with a spinner until it has loaded or failed.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { centred } from '../../ui/theme'

type Props = {
  uri: string
  width: number
  height: number
  radius?: number
  /** Fills its parent. */
  absolute?: boolean
}

export function LoadingImage({ uri, width, height, radius = 10, absolute }: Props) {
  // True only from mounting to the first result. To see the spinner again for another uri, the
  // caller must change the key, as MessageContent does for pictures.
  const [loading, setLoading] = useState(true)
  return (
    <View style={[styles.box, { width, height, borderRadius: radius }, absolute && styles.over]}>
      <Image
        source={{ uri }}
        alt=""
        contentFit="cover"
        onLoad={() => setLoading(false)}
        onError={() => setLoading(false)}
        style={StyleSheet.absoluteFill}
      />
      {loading && <ActivityIndicator color="#fff" />}
    </View>
  )
}

/**
 * The hidden overflow clips the picture to the rounded corners.
 */
const styles = StyleSheet.create({
  box: { ...centred, overflow: 'hidden', backgroundColor: 'rgba(128,140,160,0.25)' },
  over: { position: 'absolute', top: 0, start: 0 },
})
