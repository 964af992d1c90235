/*
 * Shows samples of the interface kit on one page, together with the hosts that they need for media
 * picking, toasts and alerts, because the app's usual root does not surround them here. The
 * buttons below the logos drive real code: one pair opens the media picker, the other writes a
 * room to the live store, from which the floating pill is drawn.
 */
import { useState } from 'react'
import { View } from 'react-native'
import type { LiveRole } from '../api/live'
import { CHAINS } from '../chains/catalogue'
import { ChainLogo } from '../chains/logos/ChainLogo'
import { TokenLogo } from '../chains/logos/TokenLogo'
import { useLive } from '../live/useLive'
import { MediaPickerHost } from '../media/MediaPickerHost'
import { type PickOptions, pickFromLibrary } from '../media/pickFromLibrary'
import { AlertHost } from '../platform/alert'
import { Gallery } from '../ui/Gallery'
import { Text } from '../ui/Text'
import { ToastHost } from '../ui/toast'
import { GradientButton } from '../ui/walletKit'
import { LiveFloatMount } from './LiveFloatMount'

/**
 * The symbols double as React keys, so they must be unique. Each is drawn with the chain ETH, even
 * SOL.
 */
const tokens = ['ETH', 'USDT', 'USDC', 'BTC', 'SOL', 'TRX', 'UNKNOWN', '']

export function GalleryPieces() {
  return (
    <>
      <Gallery>
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 10 }}>
          {CHAINS.map(({ key }) => (
            <ChainLogo key={key} chainKey={key} size={32} />
          ))}
          {tokens.map((symbol) => (
            <TokenLogo key={symbol} symbol={symbol} chainKey="ETH" />
          ))}
        </View>
        <MediaPicking />
        <HeldRoom />
      </Gallery>
      <LiveFloatMount routeName="Gallery" />
      <MediaPickerHost />
      <ToastHost />
      <AlertHost />
    </>
  )
}

/** Picks from the library as any screen does, and shows what it gets. */
function MediaPicking() {
  const [picked, setPicked] = useState('')
  const pick = async (options: PickOptions) => {
    // Clears the last result first, so that text which appears afterwards belongs to this pick.
    setPicked('')
    setPicked(JSON.stringify(await pickFromLibrary(options)))
  }
  return (
    <View style={{ gap: 10 }}>
      <GradientButton label="Pick a photo" onPress={() => void pick({})} />
      <GradientButton label="Pick a video" onPress={() => void pick({ mediaType: 'video' })} />
      <Text testID="picked">{picked}</Text>
    </View>
  )
}

/** A room that goes on while its host or listener is elsewhere. */
function HeldRoom() {
  // Fills the store directly, without joining a room on the service. Both buttons hold the same
  // room, ABC123, so pressing one after the other changes only the role.
  const hold = (myRole: LiveRole) =>
    useLive.setState({
      room: { id: 1, code: 'ABC123', title: 'Morning markets', hostUserId: 1, status: 'live' },
      online: 7,
      myRole,
    })
  return (
    <View style={{ gap: 10 }}>
      <GradientButton label="Host a room" onPress={() => hold('host')} />
      <GradientButton label="Listen to a room" onPress={() => hold('listener')} />
    </View>
  )
}
