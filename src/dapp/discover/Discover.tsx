/*
 * Renders the screen where the user finds DApps: a search field that also takes web addresses, a
 * filter for starred entries, and the catalogue in sections. Entries come from the fetched answer
 * or, until there is one, from dappCatalog(). The typed text, the focus and the filter are
 * component state, and content() picks one view from them. Stars live in a store outside the
 * component, so they survive an unmount. Typed addresses and recent visits both lead to the
 * DAppBrowser screen.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { Keyboard, ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { KorriGradient, KorriMark } from '../../ui/brandGraphics'
import { EmptyState } from '../../ui/EmptyState'
import { Icon } from '../../ui/Icon'
import { LinkButton } from '../../ui/LinkButton'
import { Spinner } from '../../ui/ScreenFrame'
import { SearchField } from '../../ui/SearchField'
import { Heading, Text } from '../../ui/Text'
import { TopBar, TopBarButton } from '../../ui/TopBar'
import { color, ff, S, theme } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { useClientConfig } from '../../wallet/config/clientConfig'
import { useRecentVisits } from '../browser/history'
import { asWebAddress, dappCatalog, fetchDapps, isWebAddress } from '../catalogue'
import { persistentValue, readStrings } from '../persistentValue'
import { RecentVisits } from '../search/RecentVisits'
import { DappGrid } from './DappGrid'
import { matches, sections } from './sections'

/** Keeps the recent visits open after the field loses focus, so that a tap on one still works. */
const BLUR_DELAY_MS = 250
/**
 * Shows the built-in list if the service doesn't respond in time. Later, a changed list could cause a
 * wrong tap.
 */
const TIMEOUT_MS = 1000

/** IDs of the starred DApps, in the order in which the user added them. */
const stars = persistentValue('vx_dapp_favs', readStrings)
/**
 * Edits through stars.change, which waits for the stored list first, so an early tap can't replace
 * it with a list of one. Starring 'b' in ['a'] gives ['a', 'b'], and a second tap gives ['a']
 * again.
 */
const toggleStar = (id: string) =>
  void stars.change((ids) =>
    ids.includes(id) ? ids.filter((starred) => starred !== id) : [...ids, id],
  )

export function Discover() {
  const t = useT()
  const { navigate } = useNavigation()
  // Sets only the order of the sections. Entries of other categories still appear, after the
  // configured ones.
  const categories = useClientConfig(({ cfg }) => cfg.dappCategories)
  const { load } = useLoad('', fetchDapps)
  // Turns true once, TIMEOUT_MS after mounting, and ends the spinner even if the load is still
  // running.
  const [isLate, setIsLate] = useState(false)
  const catalogue = answerOf(load) ?? dappCatalog()
  const [typed, setTyped] = useState('')
  const [hasFocus, setHasFocus] = useState(false)
  const [onlyFavourites, setOnlyFavourites] = useState(false)
  // The store holds null until it is loaded. Until then, no entry counts as starred.
  const starred = stars.useValue() ?? []
  const visits = useRecentVisits()
  // The timer that closes the recent visits after a blur. It is a ref because focus() and the
  // cleanup need the latest timer, and changing it needn't render anything.
  const blurring = useRef<ReturnType<typeof setTimeout>>(undefined)

  useEffect(() => {
    const timer = setTimeout(() => setIsLate(true), TIMEOUT_MS)
    // Reads blurring.current only on unmount, so it stops the latest blur timer and not the one
    // from the first render.
    return () => {
      clearTimeout(timer)
      clearTimeout(blurring.current)
    }
  }, [])

  // Without the cancelled timer, a blur followed by a quick return to the field would close the
  // visits while the field has focus.
  function focus() {
    clearTimeout(blurring.current)
    setHasFocus(true)
  }

  function openTyped() {
    // The keyboard's go key also gets here with a search term or an empty field. Those open
    // nothing and keep the text.
    if (!isWebAddress(typed.trim())) return
    setTyped('')
    navigate('DAppBrowser', { url: asWebAddress(typed) })
  }

  // Closes the visits at once instead of waiting for the blur timer.
  function revisit(url: string) {
    Keyboard.dismiss()
    setHasFocus(false)
    navigate('DAppBrowser', { url })
  }

  const isAddress = isWebAddress(typed)
  const isSearching = typed.trim() !== '' && !isAddress

  // The order of the cases is their precedence. A search covers the whole catalogue even while the
  // favourites filter is on, and neither of these two views waits for the load.
  function content() {
    const grid = { favourites: starred, onStar: toggleStar }
    // Spaces alone count as an empty field. Without any visits, the normal content stays in place.
    if (hasFocus && !typed.trim() && visits.length > 0) {
      return <RecentVisits visits={visits} onOpen={revisit} />
    }
    if (isSearching) {
      const found = matches(catalogue, typed, t)
      if (!found.length) return <EmptyState icon="search" text={t('没找到匹配的 DApp')} />
      return <DappGrid entries={found} {...grid} />
    }
    if (onlyFavourites) {
      // Keeps the catalogue's order, not the order of starring. A starred ID that the catalogue
      // lacks is skipped here but stays stored.
      const found = catalogue.filter(({ id }) => starred.includes(id))
      if (!found.length) return <EmptyState icon="star" text={t('还没有收藏的 DApp')} />
      return <DappGrid entries={found} {...grid} />
    }
    if (load.status === 'loading' && !isLate) {
      return (
        <>
          <Banner />
          <Spinner />
        </>
      )
    }
    // Featured entries aren't removed from the catalogue below, so an entry can appear here and
    // again in its category.
    const featured = catalogue.filter((entry) => entry.featured)
    return (
      <>
        <Banner />
        {featured.length > 0 && (
          <>
            <Heading style={S.section}>{t('精选')}</Heading>
            <DappGrid entries={featured} {...grid} />
          </>
        )}
        {sections(catalogue, categories).map(({ category, entries }) => (
          <View key={category}>
            <Heading style={S.section}>{t(category)}</Heading>
            <DappGrid entries={entries} category={category} {...grid} />
          </View>
        ))}
      </>
    )
  }

  return (
    <View style={S.screen}>
      <TopBar title={t('发现')}>
        <TopBarButton
          label="只看收藏"
          isOn={onlyFavourites}
          onPress={() => setOnlyFavourites(!onlyFavourites)}
        >
          <Icon name="star" size={22} color={onlyFavourites ? color.primary : color.muted} />
        </TopBarButton>
      </TopBar>
      <View style={styles.search}>
        <SearchField
          icon="compass"
          value={typed}
          onChangeText={setTyped}
          onFocus={focus}
          onBlur={() => {
            blurring.current = setTimeout(() => setHasFocus(false), BLUR_DELAY_MS)
          }}
          onSubmitEditing={openTyped}
          placeholder={t('搜索 DApp 或输入网址')}
          returnKeyType="go"
        >
          {isAddress && <LinkButton small label={t('打开')} onPress={openTyped} />}
        </SearchField>
      </View>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        {content()}
      </ScrollView>
    </View>
  )
}

/**
 * Shown above the spinner as well as above the full catalogue, so the top of the page stays the
 * same when the list appears.
 */
function Banner() {
  const t = useT()
  return (
    <View style={styles.banner}>
      <KorriGradient dir="horizontal" />
      <View style={{ flex: 1, gap: 4 }}>
        <Text style={styles.bannerTitle}>{t('探索 Web3')}</Text>
        <Text style={styles.bannerText}>{t('在内置浏览器中打开 DApp')}</Text>
      </View>
      <KorriMark size={40} variant="silver" glow />
    </View>
  )
}

const styles = StyleSheet.create({
  search: { paddingHorizontal: 16, paddingBottom: 10 },
  page: { paddingHorizontal: 16, paddingBottom: 32 },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginTop: 6,
    padding: 18,
    borderRadius: theme.radius.xl,
    overflow: 'hidden',
    // Keeps the gradient, which has a negative index, above the page's background.
    zIndex: 0,
  },
  // Dark text, because the gradient is light on this side.
  bannerTitle: { fontFamily: ff.bold, fontSize: 18, color: color.korriInk },
  bannerText: { fontSize: 13, color: color.korriInk },
})
