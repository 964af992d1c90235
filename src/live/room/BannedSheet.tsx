/*
 * Lists the banned members from the live store, each with a button that lifts the ban. The title's
 * count and the rows come from the same array, so they agree. Pressing the button changes nothing
 * here directly: the row goes when the store's `banned` changes.
 */
import { useT } from '../../i18n/i18n'
import { Note } from '../../ui/Note'
import { PillButton } from '../../ui/PillButton'
import { Sheet } from '../../ui/Sheet'
import { useLive } from '../useLive'
import { MemberRow } from './MemberRow'
import { useAttempt } from './useAttempt'

/** Who was removed from the room. Call the store's `loadBanned` before it opens. */
export function BannedSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useT()
  // Takes the promise of an action that has already started, here that of `unban`.
  const attempt = useAttempt()
  const banned = useLive((live) => live.banned)
  const unban = useLive((live) => live.unban)
  return (
    <Sheet visible={visible} onClose={onClose} title={`${t('黑名单')} (${banned.length})`} scroll>
      {banned.length === 0 && <Note text={t('暂无被移出的用户')} />}
      {banned.map((member) => (
        <MemberRow key={member.userId} member={member}>
          <PillButton label={t('解除')} onPress={() => void attempt(unban(member.userId))} />
        </MemberRow>
      ))}
    </Sheet>
  )
}
