import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { FlatList, Keyboard, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import { HeaderAction, SubHeader } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { ItemRow } from '../../ui/ItemRow'
import { SearchField } from '../../ui/SearchField'
import { Heading, OneLine } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { color, inRow, S, theme } from '../../ui/theme'
import { useRecentVisits } from '../browser/history'
import type { DappEntry } from '../builtIn'
import { asWebAddress, dappCatalog, dappHost, isWebAddress } from '../catalogue'
import { DappLogo } from '../DappLogo'
import { RecentVisits } from './RecentVisits'
import { TokenHit } from './TokenHit'
import { useTokenSearch } from './useTokenSearch'

const MAX_DAPPS = 4

function findDapps(typed: string): DappEntry[] {
  const term = typed.trim().toLowerCase()
  if (term.length < 2 || isWebAddress(term)) return []
  return dappCatalog()
    .filter(({ name, category }) =>
      [name, category].some((text) => text.toLowerCase().includes(term)),
    )
    .slice(0, MAX_DAPPS)
}

/** Searches tokens and DApps, and opens web addresses. */
export function Search() {
  const t = useT()
  const { navigate } = useNavigation()
  const [typed, setTyped] = useState('')
  const { hits, hasTerm, load, retry } = useTokenSearch(isWebAddress(typed) ? '' : typed)
  const visits = useRecentVisits()
  const dapps = findDapps(typed)

  function submit() {
    const term = typed.trim()
    if (!term) return
    Keyboard.dismiss()
    if (isWebAddress(term)) navigate('DAppBrowser', { url: asWebAddress(term) })
  }

  function revisit(url: string) {
    Keyboard.dismiss()
    navigate('DAppBrowser', { url })
  }

  function emptyContent() {
    if (hasTerm) {
      if (load.status === 'ready' && dapps.length) return null
      const empty = t('没找到匹配的代币或 DApp')
      return <LoadState load={load} icon="search" empty={empty} onRetry={retry} />
    }
    if (typed.trim() || !visits.length) {
      return <EmptyState icon="search" text={t('输入代币符号、合约地址,或 DApp 网址')} />
    }
    return <RecentVisits visits={visits} onOpen={revisit} />
  }

  return (
    <View style={S.screen}>
      <SubHeader title={t('搜索')} right={<HeaderAction label={t('搜索')} onPress={submit} />}>
        <SearchField
          value={typed}
          onChangeText={setTyped}
          onSubmitEditing={submit}
          placeholder={t('搜索代币 / 合约地址 / DApp 网址')}
          icon="compass"
          autoFocus
        />
      </SubHeader>
      {isWebAddress(typed) && (
        <Touch style={styles.address} onPress={submit}>
          <Icon name="compass" size={18} color={color.primary} />
          <OneLine style={styles.addressText}>{`${t('打开网址')} ${typed.trim()}`}</OneLine>
        </Touch>
      )}
      <FlatList
        data={hits}
        keyExtractor={({ poolAddress }, index) => `${poolAddress} ${index}`}
        renderItem={({ item }) => <TokenHit hit={item} />}
        {...besideKeyboard}
        contentContainerStyle={styles.list}
        ListHeaderComponent={
          <>
            {dapps.length > 0 && <Heading style={S.section}>DApp</Heading>}
            {dapps.map((dapp) => (
              <ItemRow
                key={dapp.id}
                role="button"
                face={<DappLogo {...dapp} size={36} round />}
                title={dapp.name}
                about={dappHost(dapp.url)}
                onPress={() => navigate('DAppBrowser', { url: dapp.url, chain: dapp.chains[0] })}
                style={{ minHeight: 56 }}
              />
            ))}
            {hits.length > 0 && <Heading style={S.section}>{t('代币')}</Heading>}
          </>
        }
        ListEmptyComponent={emptyContent()}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  address: {
    ...inRow,
    gap: 10,
    marginHorizontal: 16,
    marginTop: 6,
    padding: 14,
    borderRadius: theme.radius.lg,
    backgroundColor: color.primaryTint,
  },
  addressText: { flex: 1, fontSize: 14, color: color.text },
  list: { paddingHorizontal: 16, paddingBottom: 32 },
})
