/*
 * Chooses the microphone and seat buttons that fit the user's role and the room's mic mode.
 * Speakers get the microphone, and a way off the seat unless they are the host. Listeners get
 * either a direct seat or a raised hand. Every button runs its store action through attempt, and
 * the new role or state then comes back through useLive.
 */
import { useWindowDimensions } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { toast } from '../../ui/toast'
import { isSpeakingRole } from '../store/records'
import { LiveGlyph } from '../ui/LiveGlyph'
import { useLive } from '../useLive'
import { BarButton, barText } from './BarButton'
import { useAttempt } from './useAttempt'
import { useMySeat } from './useMe'

/** Narrower screens show an icon instead of a text. */
const NARROW = 360

/** Buttons for the microphone and for taking a seat. While the user writes, only the microphone fits. */
export function MicControls({ isWriting }: { isWriting: boolean }) {
  const myRole = useLive((live) => live.myRole)
  // Before a room is known, the mode counts as approval, so a listener would see the hand and not
  // the direct seat.
  const micMode = useLive(({ room }) => room?.micMode ?? 'approval')
  if (isSpeakingRole(myRole)) {
    return (
      <>
        <MicButton />
        {myRole !== 'host' && !isWriting && <LeaveSeatButton />}
      </>
    )
  }
  // Any other role, or none yet, gets no button. Past this line, every mode except `free` leads to
  // the hand.
  if (myRole !== 'listener' || micMode === 'listen_only') return null
  return micMode === 'free' ? <TakeSeatButton /> : <HandButton />
}

function MicButton() {
  const t = useT()
  const attempt = useAttempt()
  const micState = useLive((live) => live.micState)
  const { toggleMic, speak } = useLive.getState()
  const isOn = micState === 'on'
  const isMuted = micState === 'muted'
  // Turning off needs only toggleMic, but turning on goes through speak(), the same action that
  // TakeSeatButton uses. A muted microphone is disabled, so neither is called then.
  const toggle = () => void attempt(isOn ? toggleMic(false) : speak())
  return (
    <BarButton label={t('麦克风')} active={isOn} disabled={isMuted} onPress={toggle}>
      <LiveGlyph name={isOn ? 'mic' : 'micOff'} size={20} color={isMuted ? '#F87171' : '#fff'} />
    </BarButton>
  )
}

function TakeSeatButton() {
  const t = useT()
  const attempt = useAttempt()
  const speak = useLive((live) => live.speak)
  return (
    <BarButton label={t('上麦')} onPress={() => void attempt(speak())}>
      <Text style={barText}>{t('上麦')}</Text>
    </BarButton>
  )
}

function HandButton() {
  const t = useT()
  const attempt = useAttempt()
  const raiseHand = useLive((live) => live.raiseHand)
  // Without a seat entry for the user, the hand counts as down.
  const isRaised = !!useMySeat()?.handRaised
  const toggle = async () => {
    // isRaised keeps its value from before the request, so the toast appears only after a
    // successful raise, not after lowering. The result is returned for attempt to use.
    const isTaken = await raiseHand(!isRaised)
    if (isTaken && !isRaised) toast(t('已举手,等房主同意'))
    return isTaken
  }
  return (
    <BarButton label={t('举手')} active={isRaised} onPress={() => void attempt(toggle())}>
      <LiveGlyph name="hand" size={20} />
    </BarButton>
  )
}

function LeaveSeatButton() {
  const t = useT()
  const attempt = useAttempt()
  const leaveSeat = useLive((live) => live.leaveSeat)
  // The hook follows rotation and resizing. A width of 359 shows the icon, 360 already the text.
  const { width } = useWindowDimensions()
  return (
    <BarButton label={t('下麦')} onPress={() => void attempt(leaveSeat())}>
      {width < NARROW ? (
        <LiveGlyph name="micDown" size={20} />
      ) : (
        <Text style={barText}>{t('下麦')}</Text>
      )}
    </BarButton>
  )
}
