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
  /** The network that pages start on. */
  chain?: string
  /** The product's own assistant: no address bar, no risk notice. */
  ai?: boolean
  /** One page inside another screen, apart from the browser's tabs. */
  embed?: boolean
  waitToken?: boolean
}

/** The route's parameters, or the properties of an embedded one. */
export function DAppBrowser(own: Options) {
  const options = { ...useParams('DAppBrowser'), ...own }
  // A link that arrives while the browser shows starts a new visit, with the tabs of the last one.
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
  // A site of another family still has its EVM wallet, and that needs a network of its own.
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
  // Who has connected a site has read what the start page says: daily, nobody would read it.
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
    requests.throttle.restore()
    tabs.load(address)
  }
  function reload() {
    requests.throttle.restore()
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
  /** Null when the page is where it began: then going back leaves the browser. */
  const goBack = accepted && activePage?.canGoBack ? () => page()?.goBack() : null
  useBackCloses(focused ? goBack : null)

  // Pages may ask for one of them before the picker was ever open.
  useEffect(() => void listCustomNetworks(), [])

  const { keepOnlyActive } = tabs
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state !== 'active') return browserSession.onBackground()
      for (const open of pages.current.values()) open.flush()
      if (!browserSession.onForeground()) return
      keepOnlyActive()
      setPanel(null)
    })
    return () => subscription.remove()
  }, [keepOnlyActive])

  /** Every page hears of it: one that went on with the old network would send money there. */
  function switchChain(key: string) {
    setChain(key)
    for (const open of pages.current.values()) open.inject(chainChangeScript(chainIdOf(key)))
  }

  /** Pages learn of it by loading again: so none goes on with addresses that it was told before. */
  async function disconnectSite() {
    const { url } = active
    await requests.disconnect(url)
    for (const tab of tabs.tabs) {
      if (originOf(tab.url) === originOf(url)) pages.current.get(tab.id)?.reload()
    }
  }

  /** Closes the tab that shows and, with it, this visit. */
  function giveUp() {
    const others = tabs.tabs.filter(({ id }) => id !== active.id)
    if (others.length === 0) browserSession.reset()
    else browserSession.set(others, others.at(-1)?.id ?? '')
    leave()
  }

  function closeTab(id: string) {
    if (tabs.tabs.length > 1) return tabs.close(id)
    closePanel()
    return giveUp()
  }

  if (!accepted) {
    return (
      <StartPage url={active.url} name={name} onCancel={giveUp} onOpen={() => setAccepted(true)} />
    )
  }
  if ((ai || waitToken) && sessionToken === undefined) {
    return <ActivityIndicator style={S.screen} />
  }

  const address = activePage?.isUnnamed ? '' : active.url
  // Wherever its links lead is no longer the assistant, and has to be seen as what it is.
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
          if (id !== wallet?.id) void switchWallet(id).catch(() => {}) // the wallet stays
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
