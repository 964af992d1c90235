import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { PickRow } from '../people/PickRow'
import { personName } from './personName'

type Props = {
  person: UserBrief
  isChosen: boolean
  onToggle: (userId: number) => void
  /** Why this one cannot be chosen. */
  reason?: string
}

/** A person in a list of whom to choose. */
export function PersonCheck({ person, isChosen, onToggle, reason }: Props) {
  const t = useT()
  const { userId, handle, displayName } = person
  const name = personName(person) || t('用户')
  return (
    <PickRow
      name={reason ? `${name} · ${reason}` : name}
      person={person}
      about={displayName && handle ? `@${handle}` : undefined}
      isChosen={isChosen}
      disabled={!!reason}
      onPress={() => onToggle(userId)}
    />
  )
}
