import { StyleSheet } from 'react-native'
import type { GroupMember } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { color } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { isGroupOwner, isMuted, roleLabel } from '../store/groupRecords'

type Props = { member: GroupMember; showMuted?: boolean }

/** The rank of a member; an ordinary one has none, but may be muted. */
export function RolePill({ member, showMuted = false }: Props) {
  const t = useT()
  const role = roleLabel(member.role)
  if (role) {
    const isOwner = isGroupOwner(member.role)
    return (
      <OneLine fit={0.8} style={[styles.pill, isOwner && styles.owner]}>
        {t(role)}
      </OneLine>
    )
  }
  if (!showMuted || !isMuted(member)) return null
  return <OneLine style={[styles.pill, styles.muted]}>{t('禁言中')}</OneLine>
}

const styles = StyleSheet.create({
  pill: {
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
