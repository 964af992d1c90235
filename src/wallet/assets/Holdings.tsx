/*
 * Shows the asset list of the wallet: a search field with a button for adding tokens, a card with
 * the main holdings and a foldable section for small ones. The balances come from the session, and
 * holdingLists filters, groups and orders them for the chosen network and search text. Search text
 * and fold state belong to the parent, so typing or folding goes up through the callbacks and
 * comes back as props.
 */
import { useNavigation } from '@react-navigation/native'
import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { SearchField } from '../../ui/SearchField'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S, square, theme } from '../../ui/theme'
import { isOwnNetwork, OWN_NETWORK_NOTE } from '../pickers/customNetworks'
import { NoBalances, useBalancesStatus } from '../TotalValue'
import { HoldingRow } from './HoldingRow'
import { type HoldingGroup, holdingLists } from './holdingGroups'

/** Lists the coins and tokens, with small balances collapsed. */
export function Holdings(props: {
  /**
   * 'ALL' means every network. Any other key also makes holdingLists add that network's usual
   * tokens, even with a zero balance.
   */
  network: string
  search: string
  onSearch: (text: string) => void
  showsSmall: boolean
  onShowSmall: (shows: boolean) => void
  /**
   * Pass a stable function: HoldingRow compares it by identity, so a new one on each render makes
   * every row draw again.
   */
  onOpen: (group: HoldingGroup) => void
}) {
  const t = useT()
  const { navigate } = useNavigation()
  const balances = useSession((session) => session.balances)
  // The usual tokens of a selected network exist as zero lines before any balance has arrived.
  // Without this check they would read as real zeros while loading.
  const known = useBalancesStatus() === 'loaded'
  const { network, search, showsSmall } = props
  // Remembering the result also keeps the placeholder rows identical between renders; holdingLists
  // creates new ones on each run, and HoldingRow would take those for changes.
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

  // The order decides which reason wins: a custom network has its own note, then hidden small
  // balances are pointed out, and only then does the text depend on whether a search is active.
  const nothing = () => {
    if (isOwnNetwork(network)) return t(OWN_NETWORK_NOTE)
    if (small.length > 0) return t('仅有小额资产,见下方')
    return t(search ? '没找到该代币' : '暂无资产 — 用上方按钮接收')
  }

  // The fold line appears whenever small balances exist, also while it is closed, and its count
  // already respects network and search.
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
        <Touch style={styles.add} onPress={() => navigate('AddToken')} aria-label={t('添加代币')}>
          <Icon name="plus" size={20} color={color.primary} />
        </Touch>
      </View>
      <View style={[S.card, { paddingVertical: 4 }]}>
        {known && main.length > 0 ? (
          list(main)
        ) : (
          <NoBalances icon={small.length === 0 ? 'assets' : undefined} emptyText={nothing()} />
        )}
      </View>
      {small.length > 0 && (
        <>
          <Touch style={styles.fold} onPress={() => props.onShowSmall(!showsSmall)}>
            <Text style={S.muted}>{`${t('小额资产')} (${small.length})`}</Text>
            <View style={{ ...inRow, gap: 2 }}>
              <Text style={S.muted}>{t(showsSmall ? '收起' : '展开')}</Text>
              <Icon
                name={showsSmall ? 'chevron-down' : 'chevron-right'}
                size={16}
                color={color.muted}
              />
            </View>
          </Touch>
          {showsSmall && <View style={[S.card, { paddingVertical: 4 }]}>{list(small)}</View>}
        </>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  search: { flexDirection: 'row', gap: 10, marginBottom: 12 },
  add: {
    ...square(44),
    borderRadius: theme.radius.pill,
    backgroundColor: color.surface,
    borderWidth: 1,
    borderColor: color.border,
  },
  fold: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: 4,
    paddingVertical: 10,
  },
})
