/*
 * Puts screen sharing into the room: a bar for the user's own share, the stage with its
 * full-screen view, and alerts. What is known about the share comes from the live store. The
 * user's own share is stopped through the store, someone else's through the service; if the latter
 * fails, a notice is put in the store and comes back as an alert.
 */
import { useIsFocused } from '@react-navigation/native'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { Live, type ScreenShareState } from '../../../api/live'
import { useT } from '../../../i18n/i18n'
import { askToConfirm, showMessage } from '../../../ui/dialogs'
import { Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { useMyId } from '../../room/useMe'
import { isManagerRole } from '../../store/records'
import { seatName } from '../../ui/names'
import { useLive } from '../../useLive'
import { StageFullscreen } from '../StageFullscreen'
import { useFullScreen } from '../useFullScreen'
import { MyScreenBar } from './MyScreenBar'
import { FullScreenShare, ScreenStage } from './ScreenStage'

const MAX_MINUTES = 120
const DESTRUCTIVE = { style: 'destructive' } as const

/** The room's shared screen. */
export function RoomScreen() {
  const screen = useLive((live) => live.screen)
  const code = useLive(({ room }) => room?.code)
  useNoticeAlert()
  return (
    <>
      <MyShare />
      {!!code && screen?.active && !!screen.screenUid && (
        <SharedScreen key={screen.screenUid} code={code} screen={screen} />
      )}
    </>
  )
}

/**
 * Depends on myScreen alone, so the bar does not wait for the room to report an active share.
 */
function MyShare() {
  const t = useT()
  const myScreen = useLive((live) => live.myScreen)
  // The limit of the current share goes first, then the configured one; MAX_MINUTES applies if
  // neither is known.
  const maxMinutes = useLive(({ screen, screenCfg }) => screen?.maxMinutes ?? screenCfg?.maxMinutes)
  if (!myScreen) return null

  const askStop = async () => {
    const isSure = await askToConfirm(t('停止分享屏幕?'), undefined, t('停止分享'), DESTRUCTIVE)
    if (isSure) void useLive.getState().stopScreenShare(null)
  }
  return (
    <MyScreenBar
      startedAt={myScreen.startedAt}
      maxMinutes={maxMinutes ?? MAX_MINUTES}
      onStop={askStop}
    />
  )
}

/**
 * Mounted with the screen's uid as its key, so a share with another uid starts with fresh
 * component state.
 */
function SharedScreen({ code, screen }: { code: string; screen: ScreenShareState }) {
  const t = useT()
  const full = useFullScreen()
  const myId = useMyId()
  // Either sign is enough: a share in this app's own store, or one that the room attributes to
  // this user. Both hide the manager's stop button.
  const isMine = useLive(({ myScreen }) => !!myScreen) || screen.userId === myId
  const isManager = useLive(({ myRole }) => isManagerRole(myRole))
  const sharer = useLive(({ seats }) => seats.find(({ userId }) => userId === screen.userId))

  const askStop = async () => {
    if (!(await askToConfirm(t('停止对方的屏幕分享?'), undefined, t('停止'), DESTRUCTIVE))) return
    // The failure text goes to the store, where useNoticeAlert picks it up.
    Live.screenStop(code).catch(() => useLive.getState().setScreenNotice('操作失败,请重试'))
  }
  return (
    <>
      <ScreenStage
        generation={full.generation}
        code={code}
        screen={screen}
        sharerName={sharer ? seatName(sharer, myId, t) : t('主播')}
        isMine={isMine}
        onFull={full.open}
      />
      {isManager && !isMine && (
        <Touch hitSlop={6} onPress={askStop} style={styles.stop}>
          <Text style={styles.stopText}>{t('停止对方分享')}</Text>
        </Touch>
      )}
      <StageFullscreen visible={full.isFull} onClose={full.close}>
        <FullScreenShare uid={screen.screenUid ?? 0} />
      </StageFullscreen>
    </>
  )
}

/**
 * Keys with the same prefix that are not listed here get the general text, so users do not see a
 * raw key.
 */
const TEXTS: Record<string, string> = {
  'live.screen.err.disabled': '屏幕分享暂未开放',
  'live.screen.err.noPerm': '只有房主、主持人或上麦嘉宾可以分享屏幕',
  'live.screen.err.busy': '已有人在分享屏幕',
  'live.screen.err.tooFast': '操作太频繁,请稍后再试',
  'live.screen.err.capture': '无法开始录屏,请稍后重试',
  'live.screen.err.generic': '分享屏幕失败,请稍后重试',
}

/** A notice is either a message key of the service or a source text. */
const screenNoticeText = (notice: string): string =>
  TEXTS[notice] ?? (notice.startsWith('live.screen.err.') ? '分享屏幕失败,请稍后重试' : notice)

/**
 * Shows once why a share did not start, or why it has ended, but only on the room screen: a manager
 * may end a share during a payment on another screen.
 */
function useNoticeAlert() {
  const t = useT()
  const isInFront = useIsFocused()
  const notice = useLive((live) => live.screenNotice)
  useEffect(() => {
    // Away from the room screen the notice stays in the store, and it is shown when the user comes
    // back.
    if (!notice || !isInFront) return
    // Cleared before the alert opens, so that a later change of focus does not show it twice.
    useLive.getState().setScreenNotice(null)
    void showMessage(t(screenNoticeText(notice)))
  }, [notice, isInFront, t])
}

const styles = StyleSheet.create({
  stop: { alignSelf: 'center', marginBottom: 8, paddingHorizontal: 14, paddingVertical: 4 },
  stopText: { fontSize: 12, fontWeight: '600', color: '#FF8A96' },
})
