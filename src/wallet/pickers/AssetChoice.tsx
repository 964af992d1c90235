/*
 * Shows the chosen network and token as two rows, each of which opens a picker. The caller holds
 * the asset and learns of changes through callbacks. A picked network is also stored on the
 * device, where lastChain can read it for a later payment. Networks that the user added have no
 * token row.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { useState } from 'react'
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { dispSym } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useT } from '../../i18n/i18n'
import { FieldLabel, SelectRow } from '../../ui/walletKit'
import { findNetwork, isOwnNetwork } from './customNetworks'
import { NetworkPicker } from './NetworkPicker'
import { TokenPicker } from './TokenPicker'
import type { PickerToken } from './tokenChoices'

/**
 * Changing this key would lose the choice already on a device. lastChain gives null both when
 * nothing is stored and when reading fails.
 */
const LAST_CHAIN = 'vx_last_chain'

/** The network that was picked last, for sending or receiving. */
export const lastChain = () => AsyncStorage.getItem(LAST_CHAIN).catch(() => null)

type Props = {
  /** Chain keys to choose from. */
  chains: readonly string[]
  /** Empty until something is chosen. */
  asset: { chain: string; symbol: string; tokenAddress?: string }
  /**
   * When false, the token row adds a note that the token is unverified.
   */
  verified?: boolean
  onChain: (key: string) => void
  /**
   * The token's chain can differ from that of the asset, because the token picker has its own
   * network filter. Take the chain from the token; onChain isn't called in that case.
   */
  onToken: (token: PickerToken) => void
}

/** Selects the network and the token of a payment. */
export function AssetChoice({ chains, asset, verified = true, onChain, onToken }: Props) {
  const t = useT()
  const balances = useSession((session) => session.balances)
  // One value for both pickers means that they can't be open together, and one close function
  // serves both.
  const [picking, setPicking] = useState<'network' | 'token' | null>(null)
  const { chain, symbol, tokenAddress } = asset
  const close = () => setPicking(null)

  // The caller is told first and storage isn't awaited, so slow or failing storage doesn't delay
  // the choice.
  function pickChain(key: string) {
    onChain(key)
    AsyncStorage.setItem(LAST_CHAIN, key).catch(() => {}) // only the default of the next payment is lost
  }

  return (
    <>
      <View>
        <FieldLabel>{t('网络')}</FieldLabel>
        <SelectRow
          left={chain ? <ChainLogo chainKey={chain} /> : null}
          text={findNetwork(chain)?.name || chain || t('选择网络')}
          onPress={() => setPicking('network')}
          testID="pick-network"
        />
      </View>
      {!isOwnNetwork(chain) && (
        <View>
          <FieldLabel>{t('币种')}</FieldLabel>
          <SelectRow
            left={
              symbol ? (
                <TokenLogo symbol={symbol} verified={verified} addr={tokenAddress} size={22} />
              ) : null
            }
            text={(dispSym(symbol) || t('选择币种')) + (verified ? '' : ` · ${t('未验证')}`)}
            onPress={() => setPicking('token')}
            testID="pick-token"
          />
        </View>
      )}
      <NetworkPicker
        visible={picking === 'network'}
        chains={chains}
        selected={chain}
        onPick={pickChain}
        onClose={close}
      />
      <TokenPicker
        visible={picking === 'token'}
        balances={balances}
        selected={asset}
        defaultChain={chain}
        allChains={chains}
        onPick={onToken}
        onClose={close}
      />
    </>
  )
}
