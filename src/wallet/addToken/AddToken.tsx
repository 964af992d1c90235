/*
 * Lets the user look up a token by chain and contract, correct the details found, and save it as a
 * custom token. Pressing search records the chain and contract in `asked`, which makes `useLoad`
 * fetch the details. The form then shows the answer with the user's corrections on top. It also
 * appears after a failed lookup, so that the token can be entered by hand. Saving refreshes the
 * balances and leaves the screen.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { Tokens } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { chainsThatCan } from '../../chains/chainTable'
import { useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { showMessage } from '../../ui/dialogs'
import { Field } from '../../ui/Field'
import { Screen } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { useLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import { isMajorSymbol } from '../assets/holdingGroups'
import { readFacts, type TokenDetails, typedDecimals, unknownToken } from './tokenDetails'

/**
 * Computed once, when the module loads. A chain without a catalogue entry shows its key.
 */
const CHAINS = chainsThatCan('tokens').map((key) => ({ key, label: getChain(key)?.name ?? key }))

/** Adds a token by its contract. */
export function AddToken() {
  const t = useT()
  const { goBack } = useNavigation()
  const refreshBalances = useSession((session) => session.refreshBalances)
  const [chain, setChain] = useState('ETH')
  const [typedContract, setTypedContract] = useState('')
  // Trimmed first, so that pasted spaces neither count as a different contract nor get saved.
  const contract = typedContract.trim()
  const subject = `${chain} ${contract}`
  /** The details belong to one chain and contract. */
  const [asked, setAsked] = useState<{ subject: string; typed?: Partial<TokenDetails> }>()
  // Editing the chain or contract makes this false at once, which hides the form, so details of
  // one contract can't be saved for another. Returning to the same pair brings the typed
  // corrections back, because `asked` is kept.
  const isAsked = asked?.subject === subject
  const { load, retry } = useLoad(isAsked ? subject : null, () => Tokens.resolve(chain, contract))
  const { busy, run } = useBusy()
  const found = load.status === 'ready' ? readFacts(load.answer) : unknownToken
  // Typed values win over found ones. If the lookup gives "USDC" and "18" and the user types "6",
  // the result is "USDC" and "6".
  const details = isAsked && load.status !== 'loading' ? { ...found, ...asked.typed } : null
  // Stores only the fields the user touched and merges them with earlier ones, so correcting the
  // decimals doesn't undo a corrected symbol.
  const correct = (typed: Partial<TokenDetails>) =>
    setAsked({ subject, typed: { ...asked?.typed, ...typed } })

  // Depends on `load` alone. `found` is derived from it, but `readFacts` builds a new object on
  // each render, so listing `found` would repeat the message.
  useEffect(() => {
    if (load.status === 'failed') {
      void showMessage(t('解析失败'), t('该链可能不支持自动解析,可手动填写后添加'))
    } else if (load.status === 'ready' && !found.symbol) {
      void showMessage(t('未自动解析到'), t('可手动填写代币符号与精度后添加'))
    }
  }, [load])

  function resolve() {
    if (!contract) return void showMessage(t('请输入合约地址'))
    // Leaves out `typed`, so a new search discards earlier corrections.
    setAsked({ subject })
    // `isAsked` still has its value from before the line above. For a new subject the changed key
    // starts the load; for the same one the key stays equal, so the load must be repeated
    // explicitly.
    if (isAsked) void retry()
  }

  // If `addCustom` rejects, the lines after it are skipped and the error passes to `run`; the
  // screen stays open with its input.
  async function add({ symbol, decimals, logo }: TokenDetails) {
    if (!symbol.trim()) return void showMessage(t('请填写代币符号'))
    // A typed " usdc " is saved as "USDC", empty decimals as 18, and an empty logo is left out.
    await Tokens.addCustom({
      chain,
      token_address: contract,
      symbol: symbol.trim().toUpperCase(),
      decimals: typedDecimals(decimals),
      logo_url: logo || undefined,
    })
    // Not awaited, so the confirmation doesn't wait for the balances. The screen closes only once
    // the message's promise resolves.
    void refreshBalances()
    void showMessage('已添加', '代币已加入,余额将在刷新后显示', '好').then(goBack)
  }

  return (
    <Screen title={t('添加代币')}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ padding: 16, paddingBottom: 32 }}
      >
        <View style={S.card}>
          <Text style={S.label}>{t('选择链')}</Text>
          <ChoiceChips options={CHAINS} chosen={chain} onChoose={setChain} />
          <Field
            label={t('合约地址')}
            value={typedContract}
            onChangeText={setTypedContract}
            verbatim
            placeholder={t('0x... 或 SPL mint')}
            around={{ marginTop: 16 }}
          />
          <GradientButton
            style={{ marginTop: 16 }}
            label={t('搜索 / 解析')}
            loading={isAsked && load.status === 'loading'}
            onPress={resolve}
          />
        </View>
        {details && (
          <View style={S.card}>
            <Field
              label={t('代币符号')}
              value={details.symbol}
              onChangeText={(symbol) => correct({ symbol })}
              autoCapitalize="characters"
              autoCorrect={false}
              placeholder={t('如 USDC')}
            />
            <Field
              label={t('精度 decimals')}
              value={details.decimals}
              onChangeText={(decimals) => correct({ decimals })}
              keyboardType="number-pad"
              placeholder="18"
              around={{ marginTop: 16 }}
            />
            {!!details.name && <Text style={styles.name}>{details.name}</Text>}
            {!details.verified && (
              <Text style={[styles.name, isMajorSymbol(details.symbol.trim()) && S.red]}>
                {t('没有名单收录这个合约。任何人都能发行叫这个名字的代币,请先核对合约地址。')}
              </Text>
            )}
            <GradientButton
              style={{ marginTop: 16 }}
              label={t('添加代币')}
              loading={busy}
              onPress={() => void run(() => add(details), '添加失败')}
            />
          </View>
        )}
      </ScrollView>
    </Screen>
  )
}

const styles = StyleSheet.create({
  name: { marginTop: 10, fontSize: 13, color: color.muted },
})
