import { useNavigation } from '@react-navigation/native'
import { useMemo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { SearchField } from '../../ui/SearchField'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { NoBalances } from '../NoBalances'
import { isOwnNetwork, OWN_NETWORK_NOTE } from '../pickers/customNetworks'
import { useBalancesStatus } from '../TotalValue'
import { HoldingRow } from './HoldingRow'
import { type HoldingGroup, holdingLists } from './holdingGroups'

/** The coins and tokens, those worth little folded away. */
export function Holdings(props: {
  network: string
  search: string
  onSearch: (text: string) => void
  showsSmall: boolean
  onShowSmall: (shows: boolean) => void
  onOpen: (group: HoldingGroup) => void
}) {
  const t = useT()
  const { navigate } = useNavigation()
  const balances = useSession((session) => session.balances)
  const known = useBalancesStatus() === 'loaded'
  const { network, search, showsSmall } = props
  const { main, small } = useMemo(
    () => holdingLists(balances, network, search),
    [balances, network, search],
  )

  const list = (groups: HoldingGroup[]) =>
    groups.map((group, index) => (
      <HoldingRow
        key={group.key}
        group={group}
        last={index === groups.length - 1}
        onOpen={props.onOpen}
      />
    ))

  const nothing = () => {
    if (isOwnNetwork(network)) return t(OWN_NETWORK_NOTE)
    if (small.length > 0) return t('仅有小额资产,见下方')
    return t(search ? '没找到该代币' : '暂无资产 — 用上方按钮接收')
  }

  return (
    <>
      <View style={styles.search}>
        <SearchField
          icon="compass"
          value={search}
          onChangeText={props.onSearch}
          autoCapitalize="characters"
          placeholder={t('搜索代币...')}
          style={{ flex: 1 }}
        />
        <Pressable
          style={styles.add}
          onPress={() => navigate('AddToken')}
          accessibilityRole="button"
          accessibilityLabel={t('添加代币')}
        >
          <Icon name="plus" size={20} color={theme.color.primary} />
        </Pressable>
      </View>
      <View style={[S.card, { paddingVertical: 4 }]}>
        {known && main.length > 0 ? (
          list(main)
        ) : (
          <View style={[S.empty, { gap: 10 }]}>
            {small.length === 0 && <Icon name="assets" size={32} color={theme.color.muted} />}
            <NoBalances nothing={nothing()} />
          </View>
        )}
      </View>
      {small.length > 0 && (
        <>
          <Pressable
            style={styles.fold}
            onPress={() => props.onShowSmall(!showsSmall)}
            accessibilityRole="button"
          >
            <Text style={{ color: theme.color.muted }}>{`${t('小额资产')} (${small.length})`}</Text>
            <View style={{ flexDirection: 'row', alignItems: 'center', gap: 2 }}>
              <Text style={{ color: theme.color.muted }}>{t(showsSmall ? '收起' : '展开')}</Text>
              <Icon
                name={showsSmall ? 'chevron-down' : 'chevron-right'}
                size={16}
                color={theme.color.muted}
              />
            </View>
          </Pressable>
          {showsSmall && <View style={[S.card, { paddingVertical: 4 }]}>{list(small)}</View>}
        </>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  search: { flexDirection: 'row', gap: 10, marginBottom: 12 },
  add: {
    width: 44,
    height: 44,
    borderRadius: theme.radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: theme.color.surface,
    borderWidth: 1,
    borderColor: theme.color.border,
  },
  fold: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: 4,
    paddingVertical: 10,
  },
})
