/*
 * Shows either friends or followed people in a searchable list and hands the ticked ones to the
 * caller. The loaded people are first reduced to candidates, from which both the rows and the
 * result are taken. Performing the action, showing it as busy and closing the sheet are up to the
 * caller.
 */
import { type ReactElement, useEffect, useState } from 'react'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { Sheet } from '../../ui/Sheet'
import { answerOf, useLoad } from '../../ui/useLoad'
import { PickList } from '../people/PickList'
import { askFriends, followedPeople, personChoice, toggled } from '../people/people'

type ContactPickSheetProps = {
  visible: boolean
  /** The caller has to close the sheet. */
  onClose: () => void
  /**
   * Receives the people in the order of the list, not in the order of ticking.
   */
  onPicked: (people: UserBrief[]) => void
  /** Offers the people the user follows instead of the friends. */
  followed?: boolean
  /**
   * Left out among friends and followed people alike.
   */
  excludeUserId?: number
  /** Members of the group. Friends among them are left out, other people are disabled. */
  excludeUserIds?: readonly number[]
  /** Shown to a user without any friends. */
  noFriends?: ReactElement
  /** Source texts. */
  title?: string
  actionLabel?: string
  busy?: boolean
}

/** Lets the user choose several friends or followed people. */
export function ContactPickSheet({
  visible,
  onClose,
  onPicked,
  followed,
  excludeUserId,
  excludeUserIds = [],
  noFriends,
  title = '推荐好友',
  actionLabel = '推荐',
  busy = false,
}: ContactPickSheetProps) {
  const t = useT()
  const kind = followed ? 'followed' : 'friends'
  const { load, retry } = useLoad(
    visible ? kind : null,
    followed ? followedPeople : askFriends,
    kind,
  )
  // User ids as strings, the form in which the list reports its keys.
  const [chosen, setChosen] = useState<string[]>([])
  useEffect(() => {
    if (visible) setChosen([])
  }, [visible])

  const isMember = ({ userId }: UserBrief) => excludeUserIds.includes(userId)
  const people = answerOf(load)
  // With people 3, 5 and 8, `excludeUserId` 3 and member 5, friends shrink to 8, while followed
  // people keep 5, disabled, and 8.
  const candidates = (people ?? []).filter(
    (person) => person.userId !== excludeUserId && (followed || !isMember(person)),
  )
  // Taken from the candidates, so a ticked person who has since dropped out of them is neither
  // counted nor handed over.
  const picked = candidates.filter(({ userId }) => chosen.includes(String(userId)))
  const action = t(actionLabel)
  // Looks at `people` rather than the candidates: a user whose one friend is `excludeUserId` does
  // have friends, just no others.
  const friendsText = people?.length ? '还没有其他好友' : '还没有好友'
  const emptyText = followed
    ? '还没有可添加的联系人'
    : people?.some(isMember)
      ? '好友都已在群里了'
      : friendsText

  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={t(title)}
      cta={picked.length ? `${action} · ${picked.length}` : action}
      ctaDisabled={picked.length === 0}
      ctaLoading={busy}
      onCta={() => onPicked(picked)}
    >
      <PickList
        choices={candidates.map((person) =>
          personChoice(person, isMember(person) ? t('已在群') : ''),
        )}
        chosen={chosen}
        onToggle={(key) => setChosen((current) => toggled(current, key))}
        placeholder={t('搜索好友')}
        renderEmpty={(isSearch) =>
          people?.length === 0 && noFriends ? (
            noFriends
          ) : (
            <LoadState
              load={load}
              empty={t(isSearch ? '没有匹配的好友' : emptyText)}
              onRetry={retry}
            />
          )
        }
      />
    </Sheet>
  )
}
