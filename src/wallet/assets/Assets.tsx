/*
 * Shows the active wallet's holdings and opens the page of a single token or NFT in place of the
 * list. `open` decides which page is shown; the list stays mounted but hidden behind it. Route
 * parameters can preselect a segment or open a token. Balances are refreshed through the session,
 * while NFTs come from `useNfts`. Sending, receiving and swapping are handed on to other screens.
 */
import { useIsFocused, useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ScrollView, View } from 'react-native'
import { CreateWalletPrompt } from '../../account/notices/CreateWalletPrompt'
import { WalletSecurityStrip } from '../../account/notices/WalletSecurityStrip'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { useBackCloses } from '../../platform/backGesture'
import { ErrorState } from '../../ui/EmptyState'
import { SpokenTitle } from '../../ui/headers'
import { Segmented } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { S } from '../../ui/theme'
import { answerOf } from '../../ui/useLoad'
import type { NftItem } from '../balances/fetchBalances'
import { RefreshBalances } from '../balances/RefreshBalances'
import { Tiles } from '../Tiles'
import { TotalValue } from '../TotalValue'
import { AssetsHead } from './AssetsHead'
import { Holdings } from './Holdings'
import type { HoldingGroup } from './holdingGroups'
import { NftDetail } from './NftDetail'
import { NftGrid } from './NftGrid'
import { TokenDetail } from './TokenDetail'
import { nftKey, useNfts } from './useNfts'

type Segment = 'token' | 'nft'
/**
 * The property name tells the two kinds apart, and null means the list. A token is held by key and
 * symbol only, which a route parameter can supply too.
 */
type Open = { token: Pick<HoldingGroup, 'key' | 'symbol'> } | { nft: NftItem } | null

/**
 * Handles Back only while this tab is visible. A separate component, because focus changes would
 * render the whole tab.
 */
function BackCloses({ close }: { close: () => void }) {
  useBackCloses(useIsFocused() ? close : null)
  return null
}

/** The tab with the active wallet's coins, tokens and NFTs. */
export function Assets() {
  const t = useT()
  const wallet = useSession((session) => session.wallet)
  const offline = useSession((session) => session.offline)
  const refreshBalances = useSession((session) => session.refreshBalances)
  const setSendPrefill = useSession((session) => session.setSendPrefill)
  const { navigate } = useNavigation()
  const params = useParams('assets')
  const [open, setOpen] = useState<Open>(null)
  const [segment, setSegment] = useState<Segment>('token')
  // Network, search and the small-balance switch live here because Holdings unmounts on the NFT
  // segment and would lose them. The network is also shared with the head and the token page.
  const [network, setNetwork] = useState('ALL')
  const [search, setSearch] = useState('')
  const [showsSmall, setShowsSmall] = useState(false)
  const walletId = wallet?.id
  const nfts = useNfts(walletId, segment === 'nft')

  // Runs on mount and when another wallet becomes active. It depends on the ID, so a new object
  // for the same wallet doesn't fetch again. The comparison with undefined lets an ID of 0
  // through.
  useEffect(() => {
    if (walletId !== undefined) void refreshBalances()
  }, [walletId, refreshBalances])

  useEffect(() => {
    // The parameter serves as both key and symbol: "USDT" opens the group with key "USDT".
    if (params?.focus) setOpen({ token: { key: params.focus, symbol: params.focus } })
  }, [params?.focus])

  useEffect(() => {
    // Other values, and a missing parameter, leave the current segment as it is.
    if (params?.seg === 'token' || params?.seg === 'nft') setSegment(params.seg)
  }, [params?.seg])

  // Closes the page of an NFT that was sent or belongs to another wallet.
  const owned = answerOf(nfts.load)
  // Compares keys because a reload can bring new objects for the same NFTs. Without an answer,
  // `owned` is undefined and the NFT counts as gone.
  const isGone = (nft: NftItem) => !owned?.some((ownedNft) => nftKey(ownedNft) === nftKey(nft))
  // Setting state during render makes React render again before it shows the outdated page. It
  // can't loop, because `open` is null the next time.
  if (open && 'nft' in open && isGone(open.nft)) setOpen(null)

  const close = () => setOpen(null)

  // Must come before the check below: offline, a missing wallet may only mean that it couldn't be
  // loaded, and the user shouldn't be asked to create one.
  if (!wallet && offline) {
    return (
      <View style={[S.screen, { justifyContent: 'center' }]}>
        <ErrorState onRetry={() => void refreshBalances()} />
      </View>
    )
  }
  // These early returns have to stay below the hooks, which must run in the same order on each
  // render. From here on, `wallet` is set.
  if (!wallet) {
    return (
      <CreateWalletPrompt title={t('资产')} subtitle={t('创建钱包后,你的多链资产将显示在这里')} />
    )
  }

  // Three NFTs give the label "NFT 3"; none, or no answer yet, gives plain "NFT".
  const count = owned?.length ? ` ${owned.length}` : ''
  return (
    <View style={S.screen}>
      {open && <BackCloses close={close} />}
      {open && 'token' in open && (
        <TokenDetail
          token={open.token}
          network={network === 'ALL' ? '' : network}
          wallet={wallet}
          onBack={close}
          onSend={({ chain, symbol, tokenAddress }) => {
            // The Send screen gets its token through the session, not through route parameters, so
            // the prefill is set before navigating.
            setSendPrefill({ chain, symbol, tokenAddress })
            navigate('Send')
          }}
          onReceive={(chain, symbol) => navigate('Receive', { chain, symbol })}
          onSwap={({ chain, symbol, tokenAddress }) => {
            const swapFrom = { chain, symbol, tokenAddress }
            // The timestamp makes the parameters differ even if the same token is chosen again, so
            // the trade tab can tell a new request from the last one. `as const` keeps `seg` a
            // literal type.
            const params = { seg: 'swap', swapFrom, _ts: Date.now() } as const
            navigate('Tabs', { screen: 'trade', params })
          }}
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
      {/* Hidden instead of removed, so that the list keeps its scroll position. */}
      <ScrollView
        style={open && { display: 'none' }}
        {...besideKeyboard}
        contentContainerStyle={{ padding: 16, paddingBottom: 32 }}
        refreshControl={
          <RefreshBalances
            onRefresh={() => {
              // Pulling down refreshes the balances on both segments, but the NFTs only while they
              // are shown.
              void refreshBalances()
              if (segment === 'nft') void nfts.retry()
            }}
          />
        }
      >
        <SpokenTitle title={t('资产')} />
        <AssetsHead network={network} onNetwork={setNetwork} />
        <Total />
        <WalletSecurityStrip />
        <Tiles
          name="assets"
          actions={[
            { key: 'send', icon: 'send', label: t('发送'), open: () => navigate('Send') },
            { key: 'receive', icon: 'receive', label: t('接收'), open: () => navigate('Receive') },
            { key: 'history', icon: 'history', label: t('历史'), open: () => navigate('History') },
            {
              key: 'shield',
              icon: 'shield',
              label: t('授权', '授权管理'),
              open: () => navigate('Approvals'),
            },
          ]}
          size={46}
          style={{ marginVertical: 14, marginHorizontal: -8 }}
        />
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
          <NftGrid load={nfts.load} onRetry={nfts.retry} onOpen={(nft) => setOpen({ nft })} />
        )}
      </ScrollView>
    </View>
  )
}

/**
 * TotalValue reads the session itself, so a new total doesn't by itself render the whole tab.
 */
function Total() {
  const t = useT()
  return (
    <View style={{ marginTop: 18, marginBottom: 2 }}>
      <Text style={S.hint}>{t('总资产')}</Text>
      <TotalValue testID="assets-total" />
    </View>
  )
}
