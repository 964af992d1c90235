import { useIsFocused, useNavigation } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, AppState, StyleSheet, View } from 'react-native'
import { useSessionOf } from '../../account/session'
import { Usage } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { useBackCloses } from '../../platform/backGesture'
import { originOf } from '../../platform/originOf'
import { copyText } from '../../ui/copyText'
import { HeaderIcon, WalletHeader } from '../../ui/headers'
import { S } from '../../ui/theme'
import { cc } from '../../wallet/config/clientConfig'
import { listCustomNetworks } from '../../wallet/pickers/customNetworks'
import { NetworkPicker } from '../../wallet/pickers/NetworkPicker'
import { asWebAddress, dappHost } from '../catalogue'
import { useRequests } from '../requests/useRequests'
import { useSiteAccess } from '../siteAccess'
import { isTrustedDapp } from '../trustedHosts'
import { AddressBar } from './AddressBar'
import { BrowserMenu } from './BrowserMenu'
import { browserSession } from './browserSession'
import { chainIdOf, pageChains } from './chainIds'
import { pushHistory } from './history'
import { chainChangeScript, translationScript } from './pageScripts'
import { StartPage } from './StartPage'
import { TabGrid } from './TabGrid'
import { TabPage, type TabPageHandle } from './TabPage'
import { useInjectedScript } from './useInjectedScript'
import { openOutside, useOutgoingLinks } from './useOutgoingLinks'
import { useSessionToken } from './useSessionToken'
import { useTabs } from './useTabs'

type Options = {
  url?: string
  name?: string
  /** Chain key of the initial network. */
  chain?: string
  /** Whether this is our AI assistant, which needs no address bar and no risk notice. */
  ai?: boolean
  /** Whether the page is part of another screen and doesn't use the browser's tabs. */
  embed?: boolean
  waitToken?: boolean
}

/** Takes its options from the route, or from its properties if it is embedded. */
export function DAppBrowser(props: Options) {
  const options = { ...useParams('DAppBrowser'), ...props }
  // The key starts a new session for each incoming link, with the tabs of the last one.
  return <Browser key={options.url} {...options} />
}

function Browser({
  url,
  name,
  chain: firstChain = 'ETH',
  ai = false,
  embed = false,
  waitToken,
}: Options) {
  const t = useT()
  const navigation = useNavigation()
  const focused = useIsFocused()
  const { wallet, wallets, switchWallet } = useSessionOf('wallet', 'wallets', 'switchWallet')
  const [home] = useState(() => asWebAddress(url ?? cc().urls.browserHome))
  const { active, activePage, ...tabs } = useTabs(home, Boolean(url), embed)
  // Sites of other chain families also get an EVM provider, which needs an EVM network.
  const [chain, setChain] = useState(pageChains().includes(firstChain) ? firstChain : 'ETH')
  const [accepted, setAccepted] = useState(
    () => embed || ai || tabs.wasOpen || isTrustedDapp(active.url),
  )
  const [panel, setPanel] = useState<'menu' | 'tabs' | 'networks' | null>(null)
  const sessionToken = useSessionToken()

  const pages = useRef(new Map<string, TabPageHandle>())
  const page = () => pages.current.get(active.id)

  const requests = useRequests({ openedUrl: home, chain, switchChain }, focused ? active.id : null)
  const maySeeWallet = useSiteAccess()
  // Skip the start page for connected sites, because users ignore a warning that they see every day.
  const isConnected = maySeeWallet(active.url)
  useEffect(() => {
    if (isConnected) setAccepted(true)
  }, [isConnected])
  const firstScript = useInjectedScript(chainIdOf(chain))

  const links = useOutgoingLinks(ai && embed, active, requests.throttle, (target) => {
    tabs.open(target)
    setPanel(null)
  })

  function load(address: string) {
    requests.throttle.reset()
    tabs.load(address)
  }
  function reload() {
    requests.throttle.reset()
    page()?.reload()
  }

  function visit(url: string, source: 'manual' | 'recent' | 'deeplink') {
    void Usage.dappOpen({ dappHost: dappHost(url), url, chain, source })
    void pushHistory(url)
  }
  useEffect(() => {
    if (!ai && /^https?:/i.test(home) && url) visit(home, 'deeplink')
  }, [])

  const closePanel = () => setPanel(null)
  const leave = () => navigation.goBack()
  /** Null if there is no previous page. Back then closes the browser. */
  const goBack = accepted && activePage?.canGoBack ? () => page()?.goBack() : null
  useBackCloses(focused ? goBack : null)

  // Load the custom networks now, because a page may request one before the picker opens.
  useEffect(() => void listCustomNetworks(), [])

  const { keepOnlyActive } = tabs
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state !== 'active') return browserSession.onBackground()
      for (const page of pages.current.values()) page.flush()
      if (!browserSession.onForeground()) return
      keepOnlyActive()
      setPanel(null)
    })
    return () => subscription.remove()
  }, [keepOnlyActive])

  /** Tells all open pages, because one that keeps the old network could send money there. */
  function switchChain(key: string) {
    setChain(key)
    for (const page of pages.current.values()) page.inject(chainChangeScript(chainIdOf(key)))
  }

  /** Reloads the site's pages, so that none keeps the wallet's addresses. */
  async function disconnectSite() {
    const { url } = active
    await requests.disconnect(url)
    for (const tab of tabs.tabs) {
      if (originOf(tab.url) === originOf(url)) pages.current.get(tab.id)?.reload()
    }
  }

  /** Closes the active tab and leaves the browser. */
  function closeAndLeave() {
    const others = tabs.tabs.filter(({ id }) => id !== active.id)
    if (others.length === 0) browserSession.reset()
    else browserSession.set(others, others.at(-1)?.id ?? '')
    leave()
  }

  function closeTab(id: string) {
    if (tabs.tabs.length > 1) return tabs.close(id)
    closePanel()
    return closeAndLeave()
  }

  if (!accepted) {
    return (
      <StartPage
        url={active.url}
        name={name}
        onCancel={closeAndLeave}
        onOpen={() => setAccepted(true)}
      />
    )
  }
  if ((ai || waitToken) && sessionToken === undefined) {
    return <ActivityIndicator style={S.screen} />
  }

  const address = activePage?.isAddressUnknown ? '' : active.url
  // Pages of other sites need the address bar, even if the assistant links to them.
  const isAssistant = ai && originOf(address) === originOf(home)

  return (
    <View style={S.screen}>
      {isAssistant ? (
        !embed && (
          <WalletHeader
            title={t('AI 助手')}
            onBack={leave}
            right={<HeaderIcon icon="refresh" label={t('刷新')} onPress={reload} />}
          />
        )
      ) : (
        <AddressBar
          url={address}
          chain={chain}
          onBack={goBack ?? leave}
          onOpen={(address, source) => {
            load(address)
            visit(address, source)
          }}
          onPickChain={() => setPanel('networks')}
          onMenu={() => setPanel('menu')}
        />
      )}
      <View style={styles.pages}>
        {tabs.tabs.map(({ id }) => {
          const live = tabs.live.find(({ tabId }) => tabId === id)
          if (!live) return null
          return (
            <TabPage
              key={`wv-${id}-${live.generation}-${wallet?.id ?? 0}`}
              ref={(handle) => {
                if (handle) pages.current.set(id, handle)
                else pages.current.delete(id)
              }}
              id={id}
              url={live.source}
              isActive={id === active.id}
              firstScript={firstScript}
              sessionToken={sessionToken ?? null}
              allows={(address, isTop) => links.allows(address, isTop, id === active.id)}
              onRequest={requests.handle}
              onNavigate={(address, mayGoBack) => tabs.moved(id, address, mayGoBack)}
              onNewWindow={(address) => links.openWindow(address, id === active.id)}
              onGone={() => tabs.restart(id)}
            />
          )
        })}
      </View>

      {requests.dialogs}
      <NetworkPicker
        visible={panel === 'networks'}
        onClose={closePanel}
        chains={pageChains()}
        selected={chain}
        allowCustom={false}
        onPick={(key) => switchChain(key)}
        wallets={wallets}
        selectedWalletId={wallet?.id}
        onPickWallet={(id) => {
          closePanel()
          if (id !== wallet?.id) void switchWallet(id).catch(() => {}) // keep the current wallet
        }}
      />
      <BrowserMenu
        visible={panel === 'menu'}
        onClose={closePanel}
        title={active.label}
        tabCount={tabs.tabs.length}
        onReload={reload}
        onDisconnect={
          maySeeWallet(active.url) && !isTrustedDapp(active.url)
            ? () => void disconnectSite()
            : undefined
        }
        onCopyLink={() => void copyText(active.url)}
        onHome={() => load(home)}
        onOpenOutside={() => void openOutside([active.url])}
        onTranslate={() => page()?.inject(translationScript)}
        onTabs={() => setPanel('tabs')}
      />
      <TabGrid
        visible={panel === 'tabs'}
        onClose={closePanel}
        tabs={tabs.tabs}
        activeId={active.id}
        onShow={(id) => {
          tabs.show(id)
          closePanel()
        }}
        onCloseTab={closeTab}
      />
    </View>
  )
}

const styles = StyleSheet.create({ pages: { flex: 1, overflow: 'hidden' } })
