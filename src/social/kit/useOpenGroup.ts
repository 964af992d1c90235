import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import type { GroupSummary } from '../../api/im'
import { joinGroupAndOpen } from '../../chat/groups/joinGroupChat'
import { useT } from '../../i18n/i18n'
import { useBusy } from '../../ui/useBusy'

/** Opens a group and joins it first if necessary. Ignores further taps meanwhile. */
export function useOpenGroup() {
  const t = useT()
  const navigation = useNavigation()
  const { busy, run } = useBusy()
  const [joiningId, setJoiningId] = useState(0)

  const join = ({ joined, ...group }: GroupSummary) =>
    run(() => {
      setJoiningId(group.convId)
      return joinGroupAndOpen(navigation, { ...group, isMember: joined }, t)
    })

  return {
    /** ID of the group that is being joined. */
    joiningId: busy ? joiningId : null,
    openGroup: (group: GroupSummary) => requireLogin() && void join(group),
  }
}
