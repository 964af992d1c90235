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
  /** A source text, shown before signing in. */
  invitation?: string
  /** Shown after signing in. */
  greeting?: ReactNode
  /** True if the children have their own header. */
  withHeader?: boolean
  children: ReactNode
}

/** A screen that requires a signed-in user, and is reset for another account. */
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
