import { StyleSheet, View } from 'react-native'
import { ApiError } from '../api/ApiError'
import { useT } from '../i18n/i18n'
import { Icon, type IconName } from './Icon'
import { LinkButton } from './LinkButton'
import type { Pages } from './pager'
import { Spinner } from './ScreenFrame'
import { Text } from './Text'
import { color, disc, S } from './theme'
import type { Load } from './useLoad'
import { GradientButton } from './walletKit'

type Props = {
  /** For an empty state that fills the screen. */
  icon?: IconName
  title?: string
  text?: string
  /** Label of the button. */
  action?: string
  onPress?: () => void
}

/** Displayed instead of an empty list. Can have a button for the next step. */
export function EmptyState({ icon, title, text, action, onPress }: Props) {
  return (
    <View style={styles.note}>
      {icon && (
        <View style={styles.disc}>
          <Icon name={icon} size={26} color={color.primary} />
        </View>
      )}
      {!!title && <Text style={styles.title}>{title}</Text>}
      {!!text && <Text style={S.emptyText}>{text}</Text>}
      {!!action && (
        <GradientButton label={action} height={42} onPress={onPress} style={styles.action} />
      )}
    </View>
  )
}

/** Displayed if loading has failed. Never show an empty state for that. */
export function ErrorState({ text, onRetry }: { text?: string; onRetry: () => void }) {
  const t = useT()
  return (
    <EmptyState
      text={text ?? t('加载失败,请检查网络后重试')}
      action={t('重试')}
      onPress={onRetry}
    />
  )
}

type LoadProps = {
  load: { status: Load<unknown>['status']; error?: unknown }
  /** Text for a response with status 404. */
  missing?: string
  /** Text for an empty result. */
  empty?: string
  /** Icon of the empty state, if it fills the screen. */
  icon?: IconName
  onRetry: () => void
}

/** Displayed while content is loading, has failed to load, or is empty. */
export function LoadState({ load: { status, error }, missing, empty, icon, onRetry }: LoadProps) {
  if (status === 'loading') return <Spinner />
  if (status !== 'failed') return <EmptyState icon={icon} text={empty} />
  if (missing && error instanceof ApiError && error.status === 404) {
    return <EmptyState icon="search" text={missing} />
  }
  return <ErrorState onRetry={onRetry} />
}

type MoreProps = { pages: { status: Pages<unknown>['status']; loadMore(): unknown } }

/** Displayed at the end of a list while its next page is loading or has failed. */
export function ListFooter({ pages: { status, loadMore } }: MoreProps) {
  const t = useT()
  if (status === 'loadingMore') return <Spinner />
  if (status !== 'moreFailed') return null
  return <LinkButton quiet label={t('加载更多失败,点此重试')} onPress={() => void loadMore()} />
}

const styles = StyleSheet.create({
  note: { alignItems: 'center', gap: 12, paddingVertical: 48, paddingHorizontal: 24 },
  disc: { ...disc(64), backgroundColor: color.primaryTint },
  title: { ...S.heading, textAlign: 'center' },
  action: { alignSelf: 'center', marginTop: 4, minWidth: 120 },
})
