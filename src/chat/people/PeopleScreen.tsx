import { Fragment, type ReactNode } from 'react'
import { View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { SubHeader } from '../../ui/headers'
import { S } from '../../ui/theme'

type Props = {
  /** Source text. */
  title: string
  /** Source text for whoever has to sign in first. */
  invitation?: string
  /** What waits behind the sign-in. */
  greeting?: ReactNode
  /** The children bring a header of their own. */
  withHeader?: boolean
  children: ReactNode
}

/** A screen about people whom the user knows. Nothing on it stays for who signs in next. */
export function PeopleScreen({ title, invitation, greeting, withHeader, children }: Props) {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  return (
    <View style={S.screen}>
      {!(withHeader && userId) && <SubHeader title={t(title)} />}
      {userId ? (
        <Fragment key={userId}>{children}</Fragment>
      ) : (
        <>
          {greeting}
          <EmptyState
            icon="user"
            text={invitation && t(invitation)}
            action={t('登录 / 注册')}
            onPress={requireLogin}
          />
        </>
      )}
    </View>
  )
}
