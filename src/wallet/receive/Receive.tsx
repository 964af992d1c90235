/*
 * Shows where to send money for the active wallet: the user picks a network and token, and the
 * matching address appears as a QR code and as text. The choice starts from the route's parameters
 * or the last used network, and the address follows from the wallet, the network and, where there
 * are several address types, the chosen type. Until the check of the device's keys has ended, a
 * spinner takes the address's place.
 */
import { useEffect, useMemo, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { isUnchecked, shownAddresses } from '../../account/checkedAddresses'
import { ReadOnlyBanner, UNCHECKED } from '../../account/notices/ReadOnlyBanner'
import { useSession } from '../../account/session'
import { dispSym } from '../../chains/catalogue'
import { isAlive } from '../../chains/chainTable'
import { fmtT, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { copyText } from '../../ui/copyText'
import { EmptyState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { QrCode } from '../../ui/QrCode'
import { Text } from '../../ui/Text'
import { color, ff, S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { AssetChoice, lastChain } from '../pickers/AssetChoice'
import { findNetwork, isOwnNetwork, OWN_NETWORK_NOTE } from '../pickers/customNetworks'
import { WalletPicker } from '../pickers/WalletPicker'
import { openingChain, payingAddress, sourceAddresses, walletChains } from '../send/rules/source'
import { useIncomingPayments } from './useIncomingPayments'

/** Width of a character of the monospaced address. */
const LETTER_WIDTH = 13 * 0.612

/**
 * Labels for the address types. A subtype that is missing here is shown as it is, and an address
 * without a subtype by its family.
 */
const ADDRESS_TYPES = new Map([
  ['p2pkh', 'Legacy 1…'],
  ['p2sh', 'SegWit 3…'],
  ['p2wpkh', 'bc1q…'],
  ['p2tr', 'Taproot bc1p…'],
  ['sol_0_0', 'Phantom/OKX'],
  ['sol_0', 'Solflare/Ledger'],
])

/** Returns the width that wraps a long address into two equal lines. */
const twoLineWidth = (address: string, fontScale: number) =>
  address.length > 34
    ? (Math.ceil(address.length / 2) + 0.4) * LETTER_WIDTH * Math.min(fontScale, 1.3)
    : undefined

type Choice = { chain: string; symbol: string }

/**
 * Without a symbol the network's own coin is taken; it is empty if the network is unknown.
 */
const withNative = (chain: string, symbol?: string): Choice => ({
  chain,
  symbol: symbol ?? findNetwork(chain)?.native ?? '',
})

/** Returns the first network and token: the caller's, or the last used ones. */
function useChoice(chains: readonly string[]) {
  const params = useParams('Receive')
  const [choice, setChoice] = useState<Choice | null>(null)

  // Sets the first choice once the wallet's networks are there. After that it does nothing, so a
  // choice stays even if `chains` changes.
  useEffect(() => {
    if (choice || chains.length === 0) return
    // The caller's network counts only if the wallet has it. Otherwise its token is ignored too,
    // as it belongs to that network.
    if (params?.chain && chains.includes(params.chain)) {
      return setChoice(withNative(params.chain, params.symbol))
    }
    // Cleared by the cleanup, so that a read that ends after the networks changed or the screen
    // closed sets nothing.
    let current = true
    void lastChain().then((last) => {
      // The inner `current` is the state and hides the flag of the same name. A choice that the
      // user made during the read is kept.
      if (current) setChoice((current) => current ?? withNative(openingChain(last, chains)))
    })
    return () => {
      current = false
    }
  }, [choice, chains, params])

  return [choice, setChoice] as const
}

/** Whether it is still loading for which addresses this device has keys. */
function useAddressCheck(walletId: number | undefined) {
  // Holds the id of the checked wallet instead of a flag. After a switch the ids differ at once,
  // so the new wallet's address isn't shown for a moment before its check has begun.
  const [checked, setChecked] = useState<number>()
  useEffect(() => {
    if (walletId === undefined) return
    const { ensureShareChecked } = useSession.getState()
    // `finally` also ends the loading if the check fails; otherwise the spinner would stay.
    void ensureShareChecked(walletId).finally(() => setChecked(walletId))
  }, [walletId])
  // Without a wallet both sides are undefined, which does not count as loading.
  return checked !== walletId
}

/** Shows the active wallet's address on one network, as a QR code and as text. */
export function Receive() {
  const t = useT()
  const listed = useSession((session) => session.wallet)
  // Everything below reads the addresses from `shownAddresses`, not the listed ones. The memo
  // matters: a new object on each render would also renew `chains`, and the effect in `useChoice`
  // would cancel its read and start over.
  const wallet = useMemo(() => listed && { ...listed, ...shownAddresses(listed) }, [listed])
  const checking = useAddressCheck(listed?.id)
  useIncomingPayments()
  const { fontScale } = useWindowDimensions()
  const balances = useSession((session) => session.balances)
  const chains = useMemo(() => (wallet ? walletChains(wallet).filter(isAlive) : []), [wallet])
  const [choice, setChoice] = useChoice(chains)
  const [chosenAddress, setChosenAddress] = useState<string>()
  // Both are empty until the first choice is set.
  const { chain = '', symbol = '' } = choice ?? {}
  // Networks that the user added share the EVM address. DApps there need the coin for fees.
  const isOwn = isOwnNetwork(chain)
  // Used only to look up addresses. For a network such as `CUSTOM_SONIC_146` it is 'ETH', while
  // `chain` keeps the real key for the name and the notes.
  const networkKey = isOwn ? 'ETH' : chain
  const types = wallet ? sourceAddresses(wallet, networkKey) : []
  // The chips mark the address that comes out here, so they agree with the QR code even before the
  // user has picked a type.
  const { address } = payingAddress(wallet ?? {}, networkKey, chosenAddress)
  /** The keys of these chains can't be exported, which users have to know before they deposit. */
  const isFirst =
    listed?.scheme === 'dkls23_2of3' &&
    (chain === 'SOL' || chain === 'SUI') &&
    !balances.some((holding) => holding.chain === chain && holding.amount > 0)

  // A picked address belongs to one network of one wallet, so it must not outlive a switch of
  // either.
  useEffect(() => setChosenAddress(undefined), [chain, wallet?.id])

  return (
    <Screen title={t('接收')}>
      <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 40 }}>
        <WalletPicker />
        {listed?.hasLocalShare === false && (
          <View style={{ marginTop: 12 }}>
            <ReadOnlyBanner note="收到的钱要等密钥到了这台手机才能转出。这里也无法核对收款地址:收大额之前,请在有密钥的手机上核对一遍。" />
          </View>
        )}
        <View style={[S.card, { marginTop: 12, gap: 14 }]}>
          <AssetChoice
            chains={chains}
            asset={{ chain, symbol }}
            onChain={(key) => setChoice(withNative(key))}
            onToken={(token) => setChoice(withNative(token.chain, token.symbol))}
          />
        </View>

        {types.length > 1 && (
          <View style={S.card}>
            <Text style={S.label}>{t('地址类型')}</Text>
            <ChoiceChips
              label={t('地址类型')}
              options={types.map(({ address: key, subtype, family }) => ({
                key,
                label: ADDRESS_TYPES.get(subtype ?? '') ?? subtype ?? family,
              }))}
              chosen={address}
              onChoose={setChosenAddress}
            />
          </View>
        )}

        {checking ? (
          <ActivityIndicator style={{ marginTop: 32 }} color={color.primary} />
        ) : address ? (
          <View style={[S.card, { alignItems: 'center', gap: 16 }]}>
            <View style={styles.code}>
              <QrCode value={address} size={210} />
            </View>
            <Text
              selectable
              style={[styles.address, { maxWidth: twoLineWidth(address, fontScale) }]}
              testID="receive-address"
            >
              {address}
            </Text>
            <GradientButton
              label={t('复制地址')}
              onPress={() => void copyText(address, '地址已复制')}
            />
            {wallet?.hasLocalShare && isUnchecked(wallet, address) && (
              <Text style={[S.emptyText, S.red]}>{t(UNCHECKED)}</Text>
            )}
            {isFirst && (
              <Text style={S.emptyText}>
                {t(
                  '如果平台停止服务,MPC 钱包在 Solana 和 Sui 上的资产就转不出来了。大额请存到私钥钱包。',
                )}
              </Text>
            )}
            <Text style={S.emptyText}>
              {fmtT(t('仅向此地址转入 {chain} 网络的 {token} 等资产'), {
                chain: findNetwork(chain)?.name ?? chain,
                token: dispSym(symbol),
              })}
            </Text>
            {isOwn && <Text style={S.emptyText}>{t(OWN_NETWORK_NOTE)}</Text>}
          </View>
        ) : (
          <EmptyState text={t('该网络尚未派生地址')} />
        )}
      </ScrollView>
    </Screen>
  )
}

/**
 * The white padding gives the QR code the light margin that scanners need. The font size of
 * `address` has to match the 13 in `LETTER_WIDTH`: an address of 42 characters gets (21 + 0.4) ×
 * 7.956, about 170 points, which fits 21 characters on each line at a font scale of 1.
 */
const styles = StyleSheet.create({
  code: { padding: 14, borderRadius: theme.radius.lg, backgroundColor: '#fff' },
  address: {
    textAlign: 'center',
    fontFamily: ff.mono,
    fontSize: 13,
    lineHeight: 20,
    color: color.text,
  },
})
