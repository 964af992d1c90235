/*
 * Draws a live room, switching between a waiting view and the open room as useVisit reports.
 * LiveRoom sets up error capture, Room picks the view and places the consent gate and password
 * prompt, and OpenRoom lays out the parts. What the parts show comes from the useLive store, while
 * menus, tools and member sheets are opened through state held in OpenRoom, which hands callbacks
 * down. Minimising only navigates back, whereas closing the open room goes through exitRoom.
 */
import { useIsFocused, useNavigation } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Text } from '../../ui/Text'
import type { TextInputRef } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { ff } from '../../ui/theme'
import { UgcConsentGate } from '../../ui/UgcConsentGate'
import { exitRoom } from '../exitRoom'
import { installLiveErrorTrap, setLiveActive } from '../guards/errorTrap'
import { LiveErrorBoundary } from '../guards/LiveErrorBoundary'
import { MediaTools } from '../media/MediaTools'
import { RoomPlayer } from '../media/RoomPlayer'
import { RoomScreen } from '../media/screen/RoomScreen'
import { PacketButton } from '../settings/PacketButton'
import { RoomSheets } from '../settings/RoomSheets'
import { RoomShelf } from '../settings/RoomShelf'
import { shareMenu } from '../settings/shareMenu'
import { useRoomTools } from '../settings/useRoomTools'
import { LiveTickerFloat } from '../shelf/LiveTickerFloat'
import { RoomHeader } from '../ui/RoomHeader'
import { useLive } from '../useLive'
import { ActionMenu } from './ActionMenu'
import { Backdrop } from './Backdrop'
import { BottomBar } from './BottomBar'
import { ConnectionRow, RoomTool } from './ConnectionRow'
import { HandsSheet, ListenerSheet } from './MemberSheets'
import { PassPrompt } from './PassPrompt'
import { ReactionsOverlay } from './ReactionsOverlay'
import { RoomArea } from './RoomArea'
import { RoomBanners } from './RoomBanners'
import { SpeakingNotice } from './SpeakingNotice'
import { useMenus } from './useMenus'
import { useVisit } from './useVisit'

/** The screen of a live room. After going back, the room continues behind the floating pill. */
export function LiveRoom() {
  const params = useParams('LiveRoom')
  const { goBack } = useNavigation()
  // Runs once per mount. The trap receives the store's setter, so a captured error lands in
  // lastError, which RoomBanners shows.
  useEffect(() => {
    const { setLastError } = useLive.getState()
    installLiveErrorTrap(setLastError)
    setLiveActive(true)
    setLastError(null) // from an earlier visit
    return () => {
      // The store is read at the moment of unmounting, not at mount. If a room is still there, the
      // user has only minimised it, and live mode has to stay on for it.
      if (!useLive.getState().room) setLiveActive(false)
    }
  }, [])
  return (
    <LiveErrorBoundary onBack={goBack}>
      <Room code={params?.code ?? ''} />
    </LiveErrorBoundary>
  )
}

function Room({ code }: { code: string }) {
  // `leave` serves every way out of here: closing either view, declining the consent and
  // cancelling the password. When isJoined flips, React replaces one view with the other, so all
  // local state of OpenRoom, such as an open sheet, is dropped.
  const { isJoined, passAsked, enterWith, leave } = useVisit(code)
  return (
    <View style={{ flex: 1, backgroundColor: '#0A1230' }}>
      {isJoined ? <OpenRoom onLeave={leave} /> : <ClosedRoom onLeave={leave} />}
      <UgcConsentGate onDecline={leave}>
        {passAsked && <PassPrompt onCancel={leave} onEnter={enterWith} />}
      </UgcConsentGate>
    </View>
  )
}

/** Shown until the room is joined. The user may still be in another room. */
function ClosedRoom({ onLeave }: { onLeave: () => void }) {
  // Closing calls onLeave directly here, while OpenRoom passes it through exitRoom first.
  const t = useT()
  return (
    <View style={{ flex: 1 }}>
      <RoomHeader title={t('直播')} onClose={onLeave} />
      <ActivityIndicator color="#fff" style={{ flex: 1 }} />
    </View>
  )
}

/**
 * The joined room. It owns everything that can cover the screen, because isFree has to know about
 * all of it before SpeakingNotice may appear. In isFree, useIsFocused() must stay the first
 * operand: behind an `&&` it would be skipped on some renders, which breaks React's rule that
 * hooks run in the same order.
 */
function OpenRoom({ onLeave }: { onLeave: () => void }) {
  const t = useT()
  const { goBack } = useNavigation()
  const menus = useMenus()
  const tools = useRoomTools()
  const field = useRef<TextInputRef>(null)
  // One value for two sheets, so the member list and the raised hands can't be open together.
  const [sheet, setSheet] = useState<'members' | 'hands' | null>(null)
  const room = useLive((live) => live.room)
  const online = useLive((live) => live.online)
  // Selects a boolean rather than the role, so a change between two roles other than host doesn't
  // redraw the whole screen.
  const isHost = useLive(({ myRole }) => myRole === 'host')
  // The menu is built on each press, from the current tools and language. Both the header and
  // InviteLine use it.
  const share = () => menus.openMenu(shareMenu(tools, t))
  const closeSheet = () => setSheet(null)
  // Questions from managers must not interrupt a payment or another sheet.
  const isFree = useIsFocused() && !tools.sheet && !menus.menu && !sheet

  /** While the keyboard is open, a tap only closes it. */
  const shouldReact = () => {
    // The focus is noted before blur() changes it. With the keyboard open, the first tap closes it
    // and returns false, so no reaction is sent; the next tap returns true.
    const isTyping = !!field.current?.isFocused()
    if (isTyping) field.current?.blur()
    return !isTyping
  }

  // Later siblings are drawn over earlier ones, hence the backdrop first and the overlays and
  // sheets last. An empty title falls back to the generic one, too, because of `||`. The `!!`
  // before the tickers' length matters: a bare 0 would be rendered as text outside a Text, which
  // React Native rejects.
  return (
    <>
      <Backdrop uri={room?.coverUrl} />
      <View style={{ flex: 1 }}>
        <RoomHeader
          title={room?.title || t('直播')}
          online={online}
          onMinimize={goBack}
          onPressOnline={() => setSheet('members')}
          onShare={room ? share : undefined}
          onClose={() => void exitRoom(onLeave)}
        />
        <RoomBanners />
        <ConnectionRow>
          <MediaTools />
          {isHost ? (
            <RoomTool text="设置" glyph="gear" onPress={() => tools.open({ name: 'settings' })} />
          ) : (
            <RoomTool text="举报" onPress={() => menus.openReport(t('举报此直播间'))} />
          )}
        </ConnectionRow>
        <RoomShelf tools={tools} />
        <RoomScreen />
        <RoomPlayer onReport={(media) => menus.openReport(t('举报该内容'), media)} />
        <RoomArea
          shouldReact={shouldReact}
          onSeat={menus.openSeat}
          onMessage={menus.openMessage}
          onLivePacket={(packet) => tools.open({ name: 'livePacket', packet })}
          onPacket={(packet) => tools.open({ name: 'packet', packet })}
        />
        {isHost && online === 1 && <InviteLine onPress={share} />}
        <BottomBar inputRef={field} onHands={() => setSheet('hands')}>
          <PacketButton onPress={() => tools.open({ name: 'newPacket' })} />
        </BottomBar>
      </View>

      {!!room?.tickers?.length && <LiveTickerFloat tickers={room.tickers} />}
      <ReactionsOverlay />
      {isFree && <SpeakingNotice />}
      <RoomSheets tools={tools} />
      <ActionMenu menu={menus.menu} onClose={() => menus.openMenu(null)} />
      <ListenerSheet visible={sheet === 'members'} onClose={closeSheet} />
      <HandsSheet visible={sheet === 'hands'} onClose={closeSheet} />
    </>
  )
}

/** Shown while the host is alone. */
function InviteLine({ onPress }: { onPress: () => void }) {
  // The inner Text is nested so that both styles flow as one line of text, and a tap anywhere on
  // the line opens the share menu.
  const t = useT()
  return (
    <Touch hitSlop={6} onPress={onPress} style={styles.line}>
      <Text style={styles.text}>
        {`${t('还没有人来')} · `}
        <Text style={styles.invite}>{t('邀请好友')}</Text>
      </Text>
    </Touch>
  )
}

/**
 * The radius of 999 is larger than any height the line reaches, so its ends stay round.
 */
const styles = StyleSheet.create({
  line: {
    alignSelf: 'center',
    marginTop: 6,
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: 999,
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  text: { fontSize: 13, color: '#E5E7EB' },
  invite: { fontFamily: ff.bodySemi, color: '#fff' },
})
