/*
 * Lays out the send form around one draft, which the asset choice, the fields, the button and the
 * confirmation sheet all share. Navigation parameters can fill in the recipient or make the
 * address field open the scanner. The button starts `draft.review()`, and the sheet gets the same
 * draft to go on from there.
 */
import { useEffect } from 'react'
import { ScrollView, View } from 'react-native'
import { ReadOnlyBanner } from '../../account/notices/ReadOnlyBanner'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { ErrorText } from '../../ui/ErrorText'
import { Screen } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { GradientButton, st, ZelvCard } from '../../ui/walletKit'
import { AssetChoice } from '../pickers/AssetChoice'
import { isOwnNetwork, OWN_NETWORK_NOTE } from '../pickers/customNetworks'
import { WalletPicker } from '../pickers/WalletPicker'
import { useShowSent } from '../records/useShowSent'
import { AmountField } from './AmountField'
import { ConfirmSheet } from './ConfirmSheet'
import { FeeNotice } from './FeeNotice'
import { NetworkNote, RecipientField } from './RecipientField'
import { SourceChoice } from './SourceChoice'
import { useSendDraft } from './useSendDraft'

/** Sends a coin or a token from the active wallet to one address. */
export function Send() {
  const t = useT()
  const params = useParams('Send')
  const draft = useSendDraft(useShowSent('push'))
  const { setTo } = draft

  // Copies the link's address into the draft when the screen opens and again if the parameter
  // changes. Since only `params?.to` is a dependency, other renders don't overwrite what the user
  // has typed since.
  useEffect(() => {
    if (params?.to) setTo(params.to)
  }, [params?.to])

  // Only an explicit false counts, so a wallet that is missing or lacks this flag keeps the normal
  // label. The flag picks the label; `draft.ready` decides whether the button can be pressed.
  const readOnly = draft.wallet?.hasLocalShare === false

  // For the networks that `isOwnNetwork` picks out, a note replaces all fields, but the asset
  // choice stays above it so that the user can switch back. The error and the button are outside
  // the scroll view and remain visible however long the form gets.
  return (
    <Screen title={t('发送')} style={st.screen}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: 16, gap: 12 }}
      >
        <WalletPicker />
        <ReadOnlyBanner />
        <ZelvCard style={{ gap: 16 }}>
          <AssetChoice
            chains={draft.chains}
            asset={draft.asset}
            verified={draft.verified}
            onChain={draft.pickChain}
            onToken={({ chain, symbol, tokenAddress, decimals }) =>
              draft.pickAsset({ chain, symbol, tokenAddress, decimals })
            }
          />
          {isOwnNetwork(draft.asset.chain) ? (
            <Text style={{ fontSize: 13, lineHeight: 19, color: tc.sub }}>
              {t(OWN_NETWORK_NOTE)}
            </Text>
          ) : (
            <>
              <SourceChoice draft={draft} />
              <RecipientField draft={draft} opensScanner={!!params?.scan} />
              <AmountField draft={draft} />
              <FeeNotice draft={draft} />
              <NetworkNote draft={draft} />
            </>
          )}
        </ZelvCard>
      </ScrollView>
      <View style={{ padding: 16, gap: 12 }}>
        <ErrorText text={draft.error} style={{ textAlign: 'center' }} />
        <GradientButton
          label={t(readOnly ? '此钱包在本设备只读' : '审核转账')}
          disabled={!draft.ready}
          loading={draft.stage === 'checking'}
          onPress={() => void draft.review()}
        />
      </View>
      <ConfirmSheet draft={draft} />
    </Screen>
  )
}
