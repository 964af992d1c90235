import { useNavigation, useRoute } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ScrollView, View } from 'react-native'
import { ReadOnlyBanner } from '../../account/notices/ReadOnlyBanner'
import { useSession } from '../../account/session'
import { dispSym } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useT } from '../../i18n/i18n'
import { WalletHeader } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { FieldLabel, GradientButton, SelectRow, useWalletUI, ZelvCard } from '../../ui/walletKit'
import { findNetwork, isOwnNetwork, OWN_NETWORK_NOTE } from '../pickers/customNetworks'
import { NetworkPicker } from '../pickers/NetworkPicker'
import { TokenPicker } from '../pickers/TokenPicker'
import { WalletPicker } from '../pickers/WalletPicker'
import { useShowSent } from '../records/useShowSent'
import { AmountField } from './AmountField'
import { ConfirmSheet } from './ConfirmSheet'
import { FeeNotice } from './FeeNotice'
import { NetworkNote, RecipientField } from './RecipientField'
import { SourceChoice } from './SourceChoice'
import { useSendDraft } from './useSendDraft'

type Params = { to?: string; scan?: boolean } | undefined

/** Sends a coin or a token from the active wallet to one address. */
export function Send() {
  const t = useT()
  const { st, tc } = useWalletUI()
  const navigation = useNavigation()
  const params = useRoute().params as Params
  const balances = useSession((session) => session.balances)
  const draft = useSendDraft(useShowSent('push'))
  const [picking, setPicking] = useState<'network' | 'token' | null>(null)
  const { chain, symbol, tokenAddress } = draft.asset
  const { setTo } = draft

  useEffect(() => {
    if (params?.to) setTo(params.to)
  }, [params?.to])

  const close = () => setPicking(null)
  const readOnly = draft.wallet?.hasLocalShare === false

  return (
    <View style={st.screen}>
      <WalletHeader title={t('发送')} onBack={navigation.goBack} />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: 16, gap: 12 }}
      >
        <WalletPicker />
        <ReadOnlyBanner />
        <ZelvCard style={{ gap: 16 }}>
          <View>
            <FieldLabel>{t('网络')}</FieldLabel>
            <SelectRow
              left={chain ? <ChainLogo chainKey={chain} /> : null}
              text={findNetwork(chain)?.name || chain || t('选择网络')}
              onPress={() => setPicking('network')}
              testID="pick-network"
            />
          </View>
          {isOwnNetwork(chain) ? (
            <Text style={{ fontSize: 13, lineHeight: 19, color: tc.sub }}>
              {t(OWN_NETWORK_NOTE)}
            </Text>
          ) : (
            <>
              <View>
                <FieldLabel>{t('币种')}</FieldLabel>
                <SelectRow
                  left={
                    symbol ? (
                      <TokenLogo
                        symbol={symbol}
                        verified={draft.verified}
                        addr={tokenAddress}
                        size={22}
                      />
                    ) : null
                  }
                  text={
                    draft.verified
                      ? dispSym(symbol) || t('选择币种')
                      : `${dispSym(symbol)} · ${t('未验证')}`
                  }
                  onPress={() => setPicking('token')}
                  testID="pick-token"
                />
              </View>
              <SourceChoice draft={draft} />
              <RecipientField draft={draft} scanAtOnce={!!params?.scan} />
              <AmountField draft={draft} />
              <FeeNotice draft={draft} />
              <NetworkNote draft={draft} />
            </>
          )}
        </ZelvCard>
      </ScrollView>
      <View style={{ padding: 16, gap: 12 }}>
        {!!draft.error && (
          <Text style={{ color: tc.sell, textAlign: 'center' }} accessibilityLiveRegion="polite">
            {draft.error}
          </Text>
        )}
        <GradientButton
          label={t(readOnly ? '此钱包在本设备只读' : '审核转账')}
          disabled={!draft.ready}
          loading={draft.stage === 'checking'}
          onPress={() => void draft.review()}
        />
      </View>
      <NetworkPicker
        visible={picking === 'network'}
        chains={draft.chains}
        selected={chain}
        onPick={(key) => {
          draft.pickChain(key)
          close()
        }}
        onClose={close}
      />
      <TokenPicker
        visible={picking === 'token'}
        balances={balances}
        selected={{ symbol, chain, tokenAddress }}
        defaultChain={chain}
        allChains={draft.chains}
        onPick={({ chain, symbol, tokenAddress, decimals }) =>
          draft.pickAsset({ chain, symbol, tokenAddress, decimals })
        }
        onClose={close}
      />
      <ConfirmSheet draft={draft} />
    </View>
  )
}
