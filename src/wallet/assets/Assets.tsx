import { useIsFocused, useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useMemo, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { CreateWalletPrompt } from '../../account/notices/CreateWalletPrompt'
import { useWalletNotices } from '../../account/notices/useWalletNotices'
import { WalletSecurityStrip } from '../../account/notices/WalletSecurityStrip'
import { useSession } from '../../account/session'
import { CHAINS } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { useT } from '../../i18n/i18n'
import { useBackCloses } from '../../platform/backGesture'
import { RefreshControl } from '../../platform/RefreshControl'
import { Avatar } from '../../ui/Avatar'
import { SpokenTitle } from '../../ui/headers'
import { Icon, type IconName } from '../../ui/Icon'
import { Segmented } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { S, theme } from '../../ui/theme'
import type { NftItem } from '../balances/fetchBalances'
import { useLiveBalances } from '../balances/useLiveBalances'
import { NoBalances } from '../NoBalances'
import { findNetwork } from '../pickers/customNetworks'
import { NetworkPicker } from '../pickers/NetworkPicker'
import { TotalValue, useBalancesStatus } from '../TotalValue'
import { HoldingRow } from './HoldingRow'
import { type HoldingGroup, holdingLists } from './holdingGroups'
import { NftDetail } from './NftDetail'
import { NftGrid } from './NftGrid'
import { TokenDetail } from './TokenDetail'
import { nftKey, useNfts } from './useNfts'

type Segment = 'token' | 'nft'
type Open = { token: Pick<HoldingGroup, 'key' | 'symbol'> } | { nft: NftItem } | null

/** The tab with everything the active wallet holds. */
export function Assets() {
  const t = useT()
  const wallet = useSession((session) => session.wallet)
  const balances = useSession((session) => session.balances)
  const refreshBalances = useSession((session) => session.refreshBalances)
  const setSendPrefill = useSession((session) => session.setSendPrefill)
  const { navigate } = useNavigation()
  const params = useRoute().params as { focus?: string; seg?: string } | undefined
  const [open, setOpen] = useState<Open>(null)
  const [segment, setSegment] = useState<Segment>('token')
  const [network, setNetwork] = useState('ALL')
  const [search, setSearch] = useState('')
  const [showsSmall, setShowsSmall] = useState(false)
  const walletId = wallet?.id
  const nfts = useNfts(walletId, segment === 'nft')
  useLiveBalances()

  useEffect(() => {
    if (walletId !== undefined) void refreshBalances()
  }, [walletId, refreshBalances])

  useEffect(() => {
    if (params?.focus) setOpen({ token: { key: params.focus, symbol: params.focus } })
  }, [params?.focus])

  useEffect(() => {
    if (params?.seg === 'token' || params?.seg === 'nft') setSegment(params.seg)
  }, [params?.seg])

  // An NFT that was sent away, or belongs to another wallet, does not stay open.
  const openNft = open && 'nft' in open ? open.nft : null
  useEffect(() => {
    if (!openNft || !nfts.nfts) return
    if (!nfts.nfts.some((nft) => nftKey(nft) === nftKey(openNft))) setOpen(null)
  }, [openNft, nfts.nfts])

  const close = () => setOpen(null)
  const focused = useIsFocused()
  useBackCloses(open && focused ? close : null)

  if (!wallet) {
    return (
      <CreateWalletPrompt title={t('资产')} subtitle={t('创建钱包后,你的多链资产将显示在这里')} />
    )
  }

  const count = nfts.nfts?.length ? ` ${nfts.nfts.length}` : ''
  return (
    <View style={S.screen}>
      {open && 'token' in open && (
        <TokenDetail
          token={open.token}
          network={network === 'ALL' ? '' : network}
          balances={balances}
          wallet={wallet}
          onBack={close}
          onSend={({ chain, symbol, tokenAddress }) => {
            setSendPrefill({ chain, symbol, tokenAddress })
            navigate('Send')
          }}
          onReceive={(chain, symbol) => navigate('Receive', { chain, symbol })}
          onTx={(tx) => navigate('TxDetail', { tx })}
        />
      )}
      {open && 'nft' in open && (
        <NftDetail
          nft={open.nft}
          onBack={close}
          onSend={(nft) => navigate('SendNft', { nft })}
          onReceive={(chain) => navigate('Receive', { chain })}
        />
      )}
      {/* The list waits behind a detail just as it was left. */}
      <ScrollView
        style={open && { display: 'none' }}
        keyboardDismissMode="on-drag"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: 16, paddingBottom: 32 }}
        refreshControl={
          <Refresh
            onRefresh={() => {
              void refreshBalances()
              if (segment === 'nft') void nfts.load()
            }}
          />
        }
      >
        <SpokenTitle title={t('资产')} />
        <TopRow network={network} onNetwork={setNetwork} />
        <Total />
        <WalletSecurityStrip />
        <QuickActions />
        <Segmented
          style={{ marginBottom: 12 }}
          height={42}
          value={segment}
          onChange={setSegment}
          options={[
            { key: 'token', label: t('代币') },
            { key: 'nft', label: `NFT${count}` },
          ]}
        />
        {segment === 'token' ? (
          <Holdings
            network={network}
            search={search}
            onSearch={setSearch}
            showsSmall={showsSmall}
            onShowSmall={setShowsSmall}
            onOpen={(token) => setOpen({ token })}
          />
        ) : (
          <NftGrid nfts={nfts.nfts} loading={nfts.loading} onOpen={(nft) => setOpen({ nft })} />
        )}
      </ScrollView>
    </View>
  )
}

function Refresh({ onRefresh, ...props }: { onRefresh: () => void }) {
  const refreshing = useSession((session) => session.balancesStatus === 'loading')
  return <RefreshControl {...props} refreshing={refreshing} onRefresh={onRefresh} />
}

function TopRow({ network, onNetwork }: { network: string; onNetwork: (key: string) => void }) {
  const t = useT()
  const { navigate } = useNavigation()
  const wallet = useSession((session) => session.wallet)
  const hasNotice = useWalletNotices().visible.length > 0
  const [picking, setPicking] = useState(false)

  return (
    <View style={styles.top}>
      <Pressable
        style={styles.wallet}
        onPress={() => navigate('WalletManage')}
        accessibilityRole="button"
      >
        <View>
          <Avatar seed={String(wallet?.id ?? 'w')} size={30} />
          {hasNotice && <View style={styles.dot} />}
        </View>
        <Text numberOfLines={1} style={styles.walletName}>
          {wallet?.label || t('钱包 1')}
        </Text>
        <Icon name="chevron-down" size={16} color={theme.color.muted} />
      </Pressable>
      <Pressable
        style={styles.network}
        onPress={() => setPicking(true)}
        accessibilityRole="button"
        testID="assets-network"
      >
        {network !== 'ALL' && <ChainLogo chainKey={network} size={18} />}
        <Text
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.75}
          style={{ flexShrink: 1, fontSize: 13 }}
        >
          {network === 'ALL' ? t('全部网络') : (findNetwork(network)?.name ?? network)}
        </Text>
        <Icon name="chevron-down" size={14} color={theme.color.muted} />
      </Pressable>
      <NetworkPicker
        visible={picking}
        chains={CHAINS.map(({ key }) => key)}
        selected={network}
        includeAll
        onPick={(key) => {
          onNetwork(key)
          setPicking(false)
        }}
        onClose={() => setPicking(false)}
      />
    </View>
  )
}

function Total() {
  const t = useT()
  return (
    <View style={{ marginVertical: 18 }}>
      <Text style={{ fontSize: 13, color: theme.color.muted }}>{t('总资产')}</Text>
      <TotalValue testID="assets-total" />
    </View>
  )
}

function QuickActions() {
  const t = useT()
  const { navigate } = useNavigation()
  const actions: { icon: IconName; label: string; open: () => void }[] = [
    { icon: 'send', label: t('发送'), open: () => navigate('Send') },
    { icon: 'receive', label: t('接收'), open: () => navigate('Receive') },
    { icon: 'history', label: t('历史'), open: () => navigate('History') },
    { icon: 'shield', label: t('授权', '授权管理'), open: () => navigate('Approvals') },
  ]
  return (
    <View style={styles.actions}>
      {actions.map(({ icon, label, open }) => (
        <Pressable
          key={icon}
          style={styles.action}
          onPress={open}
          accessibilityRole="button"
          testID={`assets-${icon}`}
        >
          <View style={styles.tile}>
            <Icon name={icon} size={20} color={theme.color.primary} />
          </View>
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            style={{ fontSize: 13 }}
          >
            {label}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

function Holdings(props: {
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
        onPress={() => props.onOpen(group)}
      />
    ))

  const nothing = () => {
    if (small.length > 0) return t('仅有小额资产,见下方')
    return t(search ? '没找到该代币' : '暂无资产 — 用上方按钮接收')
  }

  return (
    <>
      <View style={styles.search}>
        <View style={styles.searchBox}>
          <Icon name="compass" size={17} color={theme.color.muted} />
          <TextInput
            style={styles.searchInput}
            value={search}
            onChangeText={props.onSearch}
            autoCapitalize="characters"
            autoCorrect={false}
            placeholder={t('搜索代币...')}
            placeholderTextColor={theme.color.muted}
          />
        </View>
        <Pressable
          style={styles.add}
          onPress={() => navigate('AddToken')}
          accessibilityRole="button"
          accessibilityLabel="+"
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
            <Text style={{ color: theme.color.muted }}>
              {showsSmall ? `${t('收起')} ▾` : `${t('展开')} ▸`}
            </Text>
          </Pressable>
          {showsSmall && <View style={[S.card, { paddingVertical: 4 }]}>{list(small)}</View>}
        </>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  wallet: { flexDirection: 'row', alignItems: 'center', gap: 8, flexShrink: 1 },
  walletName: {
    flexShrink: 1,
    fontFamily: theme.ff.bodySemi,
    fontSize: 16,
    color: theme.color.text,
  },
  dot: {
    position: 'absolute',
    top: -1,
    end: -1,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: '#ef4444',
  },
  network: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    maxWidth: '45%',
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.surface,
  },
  actions: { flexDirection: 'row', marginVertical: 14 },
  action: { flex: 1, alignItems: 'center', gap: 7, paddingHorizontal: 2 },
  tile: {
    width: 46,
    height: 46,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: theme.color.surface,
  },
  search: { flexDirection: 'row', gap: 10, marginBottom: 12 },
  searchBox: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 44,
    paddingHorizontal: 12,
    borderRadius: theme.radius.md,
    backgroundColor: theme.color.surface,
  },
  searchInput: { flex: 1, minWidth: 0, height: 44, fontSize: 15, color: theme.color.text },
  add: {
    width: 44,
    height: 44,
    borderRadius: theme.radius.md,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: theme.color.surface,
  },
  fold: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: 4,
    paddingVertical: 10,
  },
})
