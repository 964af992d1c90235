/*
 * Shows a panel for picking a network, which can also switch the wallet and manage the user's own
 * networks. Own networks load while the panel is visible and are grouped with the given chains by
 * networkGroups. Adding or removing one reloads them. The form for a new network takes the place
 * of the list within the same panel, and picking a network reports its key and closes the panel.
 */
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { WalletRecord } from '../../account/session'
import { dispSym } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { SearchField } from '../../ui/SearchField'
import { Heading, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, disc } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { answerOf, useLoad } from '../../ui/useLoad'
import { st } from '../../ui/walletKit'
import { AddNetworkForm, EMPTY } from './AddNetworkForm'
import { listCustomNetworks, removeCustomNetwork } from './customNetworks'
import { networkGroups } from './networkGroups'
import { ChoiceRow, TopPanel } from './TopPanel'
import { WalletChoice } from './WalletChoice'

type Props = {
  visible: boolean
  /** Chain keys to choose from, in this order. */
  chains: readonly string[]
  /** A chain key, or "ALL". */
  selected?: string
  /** Called with a chain key, the key of a network that the user added, or "ALL". */
  onPick: (key: string) => void
  /**
   * Also called right after onPick, so a caller doesn't have to close the panel itself.
   */
  onClose: () => void
  /**
   * Adds a row for all networks, which picks "ALL". It stays visible whatever the search text is.
   */
  includeAll?: boolean
  /** Whether the user's own networks are listed, and can be added and removed. */
  allowCustom?: boolean
  /** These three let the user switch the active wallet as well. */
  wallets?: readonly WalletRecord[]
  /**
   * Marks the active wallet in the wallet choice, which appears only when there is more than one
   * wallet.
   */
  selectedWalletId?: number
  /**
   * Unlike picking a network, picking a wallet doesn't close the panel here.
   */
  onPickWallet?: (walletId: number) => void
}

/** Longer lists have a search field. */
const SHORT_LIST = 8

export function NetworkPicker({
  visible,
  chains,
  selected,
  onPick,
  onClose,
  includeAll = false,
  allowCustom = true,
  wallets,
  selectedWalletId,
  onPickWallet,
}: Props) {
  const t = useT()
  const [isAdding, setIsAdding] = useState(false)
  // Kept here because the form unmounts when the user goes back to the list. Half-typed values are
  // still there when it is opened again; a successful save empties them.
  const [ownNetwork, setOwnNetwork] = useState(EMPTY)
  const [search, setSearch] = useState('')
  // The key is null while the panel is hidden or own networks aren't allowed, so nothing is read
  // from storage for them then.
  const { load, retry } = useLoad(visible && allowCustom ? 'own' : null, listCustomNetworks)
  // Until there is an answer, the list has just the given chains.
  const custom = answerOf(load) ?? []

  // The text is cleared on closing, so the next opening starts with the full list.
  useEffect(() => {
    if (!visible) setSearch('')
  }, [visible])

  // Counts distinct keys, so a network in both lists counts once. Seven chains and two own
  // networks, one of them already among the seven, make eight, which is not over the limit and
  // shows no search field.
  const isLong = new Set([...chains, ...custom.map(({ key }) => key)]).size > SHORT_LIST
  // A short list ignores the search text. Otherwise, removing the ninth network during a search
  // would hide the field and leave a filter that the user couldn't clear.
  const groups = networkGroups(chains, custom, isLong ? search : '')
  const canPickWallet = Boolean(wallets && onPickWallet)

  // Shared by the network rows and the row for all networks; the key is reported before the panel
  // closes.
  function pick(key: string) {
    onPick(key)
    onClose()
  }

  // Goes back to the list and reloads it, so the new network appears there. It isn't picked
  // automatically.
  function saved() {
    setIsAdding(false)
    void retry()
  }

  // The title of the form takes precedence. Otherwise, wallets are mentioned only if the caller
  // passed both the wallets and a handler for them.
  const title = isAdding ? '添加自定义网络' : canPickWallet ? '网络与钱包' : '选择网络'
  // The delete button appears only on networks that the user added, and not on the selected one,
  // so the current choice can't be removed from under the caller. The message for no matches needs
  // a search text, so an empty list without a search doesn't show it.
  return (
    <TopPanel
      visible={visible}
      onClose={onClose}
      title={t(title)}
      right={
        <LinkButton
          small
          label={isAdding ? t('返回') : t('关闭')}
          onPress={isAdding ? () => setIsAdding(false) : onClose}
        />
      }
    >
      {isAdding ? (
        <AddNetworkForm typed={ownNetwork} setTyped={setOwnNetwork} onSaved={saved} />
      ) : (
        <>
          {isLong && (
            <SearchField
              value={search}
              onChangeText={setSearch}
              placeholder={t('搜索网络名称或币种')}
              style={{ marginHorizontal: 20 }}
            />
          )}
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.list}>
            {wallets && onPickWallet && wallets.length > 1 && (
              <>
                <GroupTitle>{t('钱包')}</GroupTitle>
                <WalletChoice
                  wallets={wallets}
                  selectedId={selectedWalletId}
                  onPick={onPickWallet}
                />
                <GroupTitle>{t('网络')}</GroupTitle>
              </>
            )}
            {includeAll && (
              <ChoiceRow
                face={
                  <View style={[styles.all, { backgroundColor: tc.btnBlue }]}>
                    <Text style={styles.allText}>{t('全')}</Text>
                  </View>
                }
                title={t('全部网络')}
                isSelected={selected === 'ALL'}
                onPress={() => pick('ALL')}
              />
            )}
            {groups.map((group) => (
              <View key={group.title}>
                <GroupTitle>{t(group.title)}</GroupTitle>
                {group.entries.map(({ key, name, native }) => (
                  <ChoiceRow
                    key={key}
                    face={<ChainLogo chainKey={key} size={34} />}
                    title={name}
                    about={native && `${t('原生币')} ${dispSym(native)}`}
                    isSelected={selected === key}
                    onPress={() => pick(key)}
                  >
                    {key !== selected && custom.some((own) => own.key === key) && (
                      <Touch onPress={() => void removeCustomNetwork(key).then(retry)} hitSlop={12}>
                        <Text style={{ fontSize: 14, color: tc.sell }}>{t('删除')}</Text>
                      </Touch>
                    )}
                  </ChoiceRow>
                ))}
              </View>
            ))}
            {isLong && search.trim() !== '' && groups.length === 0 && (
              <Text style={styles.empty}>{t('没有找到匹配的网络')}</Text>
            )}
            {allowCustom && (
              <Touch
                onPress={() => setIsAdding(true)}
                style={({ pressed }) => [
                  styles.add,
                  { borderColor: tc.link },
                  pressed && { opacity: 0.7 },
                ]}
              >
                <Text style={styles.addText}>{t('+ 添加自定义网络')}</Text>
              </Touch>
            )}
          </ScrollView>
        </>
      )}
    </TopPanel>
  )
}

/**
 * Expects text that is already translated; the callers pass it through t first.
 */
function GroupTitle({ children }: { children: string }) {
  return <Heading style={[st.sectionLabel, styles.groupTitle]}>{children}</Heading>
}

/**
 * The disc for all networks uses the same size, 34, as the chain logos in the other rows, which
 * keeps the titles aligned.
 */
const styles = StyleSheet.create({
  list: { paddingHorizontal: 10, paddingTop: 8, paddingBottom: 20 },
  groupTitle: { marginHorizontal: 10, marginTop: 14 },
  all: disc(34),
  allText: { fontSize: 14, fontWeight: '700', color: tc.onBlue },
  empty: { textAlign: 'center', fontSize: 14, paddingVertical: 40, color: tc.sub },
  add: {
    ...centred,
    height: 50,
    borderRadius: 14,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    marginHorizontal: 10,
    marginTop: 18,
  },
  addText: { fontSize: 15, fontWeight: '700', color: tc.btnBlue },
})
