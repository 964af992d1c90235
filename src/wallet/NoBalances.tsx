import { Pressable } from 'react-native'
import { useSession } from '../account/session'
import { useT } from '../i18n/i18n'
import { Text } from '../ui/Text'
import { S, theme } from '../ui/theme'
import { useBalancesStatus } from './TotalValue'

/** Stands where holdings would be listed. `nothing` is said of a wallet that is known to be empty. */
export function NoBalances({ nothing }: { nothing: string }) {
  const t = useT()
  const refreshBalances = useSession((session) => session.refreshBalances)

  switch (useBalancesStatus()) {
    case 'loading':
      return <Text style={S.emptyText}>{t('加载中')}</Text>
    case 'loaded':
      return <Text style={S.emptyText}>{nothing}</Text>
    case 'failed':
      return (
        <Pressable
          style={{ alignItems: 'center', gap: 8 }}
          onPress={() => void refreshBalances()}
          accessibilityRole="button"
          testID="balances-retry"
        >
          <Text style={S.emptyText}>{t('加载失败,请重试')}</Text>
          <Text style={{ fontFamily: theme.ff.bodySemi, color: theme.color.primary }}>
            {t('重试')}
          </Text>
        </Pressable>
      )
  }
}
