/*
 * Draws the row of buttons under a profile and links each to the state behind it. Following is
 * controlled by the parent through `follow`, while `useFriendship` supplies the friendship status
 * with chat and requests, and `useAlertBell` holds the switch for trade alerts. These three have
 * separate busy flags, so a running follow doesn't block the chat button or the bell. An outgoing
 * friend request also brings up the name card below the row.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { NameCard } from '../../account/NameCard'
import type { SocialProfile } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S, square } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { nameOf } from '../kit/nameOf'
import { isTracked } from '../kit/trackedTraders'
import { useAlertBell } from '../smart/alerts/useAlertBell'
import { useFriendship } from './useFriendship'

type Props = {
  profile: SocialProfile
  follow: { busy: boolean; toggle: (profile: SocialProfile) => Promise<void> }
  /** The group from which the profile was opened. */
  sourceConvId?: number
}

/** The buttons on another user's profile. */
export function ProfileActions({ profile, follow, sourceConvId }: Props) {
  const t = useT()
  // Chat and friend request share this `busy`, so starting one disables both buttons until it
  // ends.
  const { status, busy, addFriend, startChat } = useFriendship(profile, sourceConvId)
  const alert = useAlertBell({
    kind: 'follow_trade',
    targetKey: String(profile.userId),
    label: nameOf(profile),
  })
  // A pending request keeps its button, but greyed, relabelled and disabled, so it can't be sent
  // twice. Once `status` is 'friend' the button goes away.
  const isAsked = status === 'pending_out'
  // Tracked traders can't reply to messages.
  const canTalk = !isTracked(profile.userId)

  // The toast is only for switching the bell on: `alert` belongs to this render, so `!alert.on`
  // still reads the state before the tap. Missing privacy settings count as 'none', so a profile
  // without them also brings up the toast.
  function toggleAlert() {
    alert.toggle()
    const isPrivate = (profile.privacy?.holdings ?? 'none') === 'none'
    if (!alert.on && isPrivate) toast(t('对方的成交未公开,公开后才会提醒你'), 3000)
  }

  return (
    <>
      <View style={styles.row}>
        <View style={styles.buttons}>
          <ActionButton
            icon={profile.following ? undefined : 'user-plus'}
            label={t(profile.following ? '已关注' : '加关注')}
            ink={profile.following ? color.muted : color.blueInk}
            disabled={follow.busy}
            onPress={() => void follow.toggle(profile)}
          />
          {canTalk && (
            <ActionButton
              icon="comment"
              label={t('私聊')}
              disabled={busy}
              onPress={() => void startChat()}
            />
          )}
          {canTalk && status !== 'friend' && (
            <ActionButton
              label={t(isAsked ? '已申请' : '加好友')}
              ink={isAsked ? color.muted : undefined}
              disabled={busy || isAsked}
              onPress={() => void addFriend()}
            />
          )}
        </View>
        <Pressable
          role="switch"
          aria-label={t('成交提醒')}
          aria-checked={alert.on}
          disabled={alert.busy}
          onPress={toggleAlert}
          style={[styles.bell, { backgroundColor: alert.on ? color.primary : color.surface2 }]}
        >
          <Icon name="bell" size={18} filled={alert.on} color={alert.on ? '#fff' : color.text} />
        </Pressable>
      </View>
      {/* Asks for a name first, so that the other user sees who sent the request. */}
      {isAsked && <NameCard style={{ marginHorizontal: 0, marginBottom: 0, padding: 0 }} />}
    </>
  )
}

type ButtonProps = {
  icon?: IconName
  label: string
  ink?: string
  disabled: boolean
  onPress: () => void
}

/**
 * Without `ink`, icon and label both take the normal text colour. `disabled` blocks the tap and
 * also adds the dimmed style.
 */
function ActionButton({ icon, label, ink, disabled, onPress }: ButtonProps) {
  const shown = ink ?? color.text
  return (
    <Touch
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, { backgroundColor: color.surface2 }, disabled && S.btnDisabled]}
    >
      {icon && <Icon name={icon} size={15} color={shown} />}
      <OneLine style={[styles.label, { color: shown }]}>{label}</OneLine>
    </Touch>
  )
}

/**
 * `buttons` takes all the width that the bell leaves and wraps if the labels are long. `flexGrow`
 * then stretches the buttons to fill their line. The bell is as high as a button, 38, so keep the
 * two numbers equal.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8, marginTop: 16 },
  buttons: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  button: {
    ...inRow,
    flexGrow: 1,
    height: 38,
    justifyContent: 'center',
    gap: 5,
    paddingHorizontal: 8,
    borderRadius: 12,
  },
  label: { fontSize: 13, fontWeight: '700' },
  bell: { ...square(38), borderRadius: 12 },
})
