/*
 * Hosts the airdrop web page inside the app and carries out the requests that it sends. The
 * session token has to be settled before the page mounts, because it is handed over as one of the
 * page's globals. Messages pass through readPageMessage and end as navigation in the app, while
 * links to other sites go to the DApp browser. A failure replaces the page with an error screen,
 * and its retry mounts a new page.
 */
import { useIsFocused, useNavigation } from '@react-navigation/native'
import { useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSession } from '../../../account/session'
import { useSessionToken } from '../../../dapp/browser/useSessionToken'
import { useI18n, useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useBackCloses } from '../../../platform/backGesture'
import { isOwnOrigin } from '../../../platform/isOwnOrigin'
import { openUrl } from '../../../platform/links'
import { ServicePage } from '../../../platform/ServicePage'
import type { ServicePageHandle } from '../../../platform/ServicePage.types'
import { webHost } from '../../../platform/settings'
import { ErrorState } from '../../../ui/EmptyState'
import { Screen } from '../../../ui/headers'
import { centred, color, S } from '../../../ui/theme'
import { readPageMessage } from './pageMessage'

/**
 * The time makes the query differ between openings, so a copy cached for an earlier address
 * doesn't match. The other values are in the fragment, which browsers don't send to the server.
 * For lang "en" and code "S 1" it is #lang=en&native=1&code=S%201.
 */
function pageAddress(openedAt: number, lang: string, code?: string) {
  const season = code ? `&code=${encodeURIComponent(code)}` : ''
  return `${webHost}/airdrop/?t=${openedAt}#lang=${lang}&native=1${season}`
}

/** Shows the airdrop's web page, which has its own header and back button. */
export function AirdropDetail() {
  const { code } = useParams('AirdropDetail') ?? {}
  const lang = useI18n((state) => state.lang)
  const token = useSessionToken()
  // Taken once per mount. A new time on each render would change the address, and with it the key
  // below, and so reload the page again and again.
  const [openedAt] = useState(() => Date.now())
  const url = pageAddress(openedAt, lang, code)
  const [attempt, setAttempt] = useState(1)

  // Only undefined waits here. A null token goes on, and the page then opens without the token
  // global.
  if (token === undefined) return <Loading />
  const retry = () => setAttempt(attempt + 1)
  // A retry raises the attempt, and a new language or season changes the address. Either gives a
  // new key, which remounts the page and sets its status back to 'loading'.
  return <AirdropPage key={`${attempt} ${url}`} url={url} token={token} onRetry={retry} />
}

type Props = { url: string; token: string | null; onRetry: () => void }

function AirdropPage({ url, token, onRetry }: Props) {
  const navigation = useNavigation()
  const focused = useIsFocused()
  const openOnboarding = useSession((session) => session.openOnboarding)
  const page = useRef<ServicePageHandle>(null)
  // 'failed' is final until the next mount: onShown keeps it, so an event that arrives after the
  // failure can't hide the error screen.
  const [status, setStatus] = useState<'loading' | 'shown' | 'failed'>('loading')

  // The back gesture first goes back within the page.
  useBackCloses(focused && status === 'shown' ? () => page.current?.goBack() : null)

  /** Links to other sites open in the DApp browser. */
  function allows(address: string): boolean {
    if (!/^https?:/i.test(address) || isOwnOrigin(address, webHost)) return true
    navigation.navigate('DAppBrowser', { url: address })
    return false
  }

  // Uses open, which is declared further down. That works because messages arrive only after the
  // render has run past it.
  function answer(text: string) {
    const message = readPageMessage(text)
    switch (message?.kind) {
      case 'signIn':
        return openOnboarding('create')
      case 'tab':
        return open('Tabs', { screen: message.tab, params: message.params })
      case 'screen':
        return open(message.name, message.params)
      case 'browser':
        return navigation.navigate('DAppBrowser', { url: message.url })
      case 'system':
        return void openUrl(message.url).catch(() => {}) // no app can open the link
      default:
        return
    }
  }
  // The page chooses the parameters. Screens validate them like those of a banner.
  const open = navigation.navigate as (name: string, params?: object) => void

  // Has to stay below the hooks, which must run in the same order on each render.
  if (status === 'failed') return <Failed onRetry={onRetry} />
  return (
    <View style={S.screen}>
      <ServicePage
        ref={page}
        url={url}
        globals={token ? { __VX_AIRDROP_TOKEN__: token } : {}}
        allows={allows}
        onMessage={answer}
        onShown={() => setStatus((current) => (current === 'failed' ? current : 'shown'))}
        onFailed={() => setStatus('failed')}
      />
      {status === 'loading' && <Loading />}
    </View>
  )
}

/**
 * Fills its parent. During loading it therefore lies over the page, which is already mounted
 * beneath it.
 */
const Loading = () => (
  <View style={[StyleSheet.absoluteFill, styles.centred]}>
    <ActivityIndicator color={color.primary} />
  </View>
)

/** A page that failed to load has no back button. */
function Failed({ onRetry }: { onRetry: () => void }) {
  const t = useT()
  return (
    <Screen title={t('空投')}>
      <ErrorState text={t('这个页面没有打开,请检查网络后重试。')} onRetry={onRetry} />
    </Screen>
  )
}

const styles = StyleSheet.create({
  centred: { ...centred, gap: 16, padding: 24, backgroundColor: color.bg },
})
