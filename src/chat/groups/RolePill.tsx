/*
 * Draws the small labels beside a member's name and picks which one a member gets. `RolePill` asks
 * `roleLabel` first and looks at the mute state when that gives nothing, so a role hides a mute.
 * `Pill` is exported for other labels too.
 */
import { StyleSheet, type TextStyle } from 'react-native'
import type { GroupMember } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { color } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { isGroupOwner, isMuted, roleLabel } from '../store/groupRecords'

/** A short label beside a name. */
export const Pill = ({ text, style }: { text: string; style?: TextStyle | false }) => (
  <OneLine fit={0.8} style={[styles.pill, style]}>
    {text}
  </OneLine>
)

type Props = { member: GroupMember; showMuted?: boolean }

/** The role of a member. Ordinary members have none, but can be muted. */
export function RolePill({ member, showMuted = false }: Props) {
  const t = useT()
  const role = roleLabel(member.role)
  if (role) return <Pill text={t(role)} style={isGroupOwner(member.role) && styles.owner} />
  // With `showMuted` off or a member who isn't muted, this yields false, which React renders as
  // nothing.
  return showMuted && isMuted(member) && <Pill text={t('禁言中')} style={styles.muted} />
}

const styles = StyleSheet.create({
  pill: {
    flexShrink: 0,
    paddingHorizontal: 5,
    paddingVertical: 2,
    borderRadius: 8,
    overflow: 'hidden',
    fontSize: 11,
    fontWeight: '600',
    color: color.muted,
    backgroundColor: color.surface2,
  },
  owner: { color: color.onPrimary, backgroundColor: color.primaryH },
  muted: { color: tc.sellOnTint },
})
