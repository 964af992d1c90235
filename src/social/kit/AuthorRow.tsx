/*
 * Lays out a person as an ItemRow with avatar, name, marks, an optional second line and whatever
 * the caller places at the end.
 */
import type { ReactNode } from 'react'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { ItemRow } from '../../ui/ItemRow'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { color } from '../../ui/theme'
import { Tag, VerifiedMark } from './marks'
import { nameOf } from './nameOf'

type Props = {
  author: UserBrief
  sub?: string
  /** Shown at the end of the row. */
  right?: ReactNode
  onPress?: () => void
}

export function AuthorRow({ author, sub, right, onPress }: Props) {
  const t = useT()
  // The two marks are independent, so an author can carry both. Upper-casing follows translation
  // and leaves Chinese text as it is.
  const marks = (
    <>
      {author.verified && <VerifiedMark />}
      {author.official && <Tag text={t('官方').toUpperCase()} color={color.blueInk} />}
    </>
  )
  return (
    <ItemRow
      face={<PersonAvatar person={author} />}
      title={nameOf(author)}
      marks={marks}
      about={sub}
      onPress={onPress}
    >
      {right}
    </ItemRow>
  )
}
