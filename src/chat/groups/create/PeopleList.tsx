import { ActivityIndicator, View } from 'react-native'
import type { UserBrief } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { Rows } from '../../../ui/rows'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { PersonCheck } from '../PersonCheck'
import { usePeople } from './usePeople'

type Props = { chosen: readonly number[]; onToggle: (userId: number) => void }

/** The first members of a new group. */
export function PeopleList({ chosen, onToggle }: Props) {
  const t = useT()
  const people = usePeople()

  const section = (heading: string, list: readonly UserBrief[]) =>
    list.length > 0 && (
      <Rows title={t(heading)}>
        {list.map((person) => (
          <PersonCheck
            key={person.userId}
            person={person}
            isChosen={chosen.includes(person.userId)}
            onToggle={onToggle}
          />
        ))}
      </Rows>
    )

  return (
    <View>
      <Text role="heading" style={[S.heading, { marginTop: 8, marginBottom: 4 }]}>
        {t('选择成员')}
        {chosen.length > 0 && ` · ${chosen.length}`}
      </Text>
      {!people && <ActivityIndicator color={theme.color.primary} />}
      {people && section('最近聊天', people.recent)}
      {people && section('通讯录', people.contacts)}
      {people && people.recent.length + people.contacts.length === 0 && (
        <Text style={S.emptyText}>{t('还没有可选的联系人')}</Text>
      )}
    </View>
  )
}
