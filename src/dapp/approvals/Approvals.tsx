/*
 * Shows the approvals that `useAllowances` finds, and a form that looks up a single one by chain,
 * token and spender. Both kinds of result go through the same `card` function, so revoking,
 * waiting and settling work alike for them. A revocation runs inside `run`, then appears in `sent`
 * with its hash, and the card that watches this hash finally has it removed.
 */
import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { getChain } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { fmtT, useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { humanError } from '../../ui/humanError'
import { Spinner } from '../../ui/ScreenFrame'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { tc } from '../../ui/tradePalette'
import { useBusy } from '../../ui/useBusy'
import { FieldLabel, GradientButton, SelectRow, st, ZelvCard } from '../../ui/walletKit'
import { spenderName } from '../../wallet/config/knownSpenders'
import { NetworkPicker } from '../../wallet/pickers/NetworkPicker'
import { AllowanceCard } from './AllowanceCard'
import { keyOf, NETWORKS } from './activeAllowances'
import { type Allowance, readAllowance } from './allowance'
import { useAskingSites } from './askingSites'
import { useAllowances } from './useAllowances'

/**
 * Checks the shape only: `0x` and 40 hex digits in either case, 42 characters in all, with no
 * space around them.
 */
const isAddress = (text: string) => /^0x[0-9a-f]{40}$/i.test(text)
const EMPTY_FORM = { chain: 'BSC', token: '', spender: '' }

/** Lists the active approvals of the wallet and revokes them. */
export function Approvals() {
  const t = useT()
  const { owner, allowances, status, reload, signing, sent, revoke, removeSettled } =
    useAllowances()
  // Shared by all cards, so a running revocation disables the revoke button on each of them.
  const { busy, run } = useBusy()
  const siteOf = useAskingSites()
  const [form, setForm] = useState(EMPTY_FORM)
  /** The result for the current form. Any change of the form clears it. */
  const [found, setFound] = useState<Allowance | null>(null)
  const [lookingUp, setLookingUp] = useState(false)
  const [picking, setPicking] = useState(false)
  // `lookUp` keeps the `form` of the render it was called in. This ref shows it, after the wait,
  // which form is current.
  const latestForm = useRef(form)
  latestForm.current = form

  // Creates a new form object on each call, even if the values are the same. `lookUp` relies on
  // this, as it compares forms by reference.
  function change(changes: Partial<typeof form>) {
    setForm({ ...form, ...changes })
    setFound(null)
  }

  // Reads one allowance directly, whether or not the search has found it. Both addresses and the
  // owner are checked first, so a bad form sends no request and leaves the last result in place.
  async function lookUp() {
    if (!isAddress(form.token) || !isAddress(form.spender)) {
      return void showMessage(t('地址格式不正确'))
    }
    if (!owner) return void showMessage(t('钱包未派生 EVM 地址'))
    setLookingUp(true)
    setFound(null)
    try {
      const allowance = await readAllowance(form, owner)
      // An answer for a form that has been edited meanwhile is dropped, or it would show an
      // allowance that doesn't belong to the addresses on screen. The same goes for an error.
      if (latestForm.current === form) setFound(allowance)
    } catch (error) {
      if (latestForm.current === form) void showMessage(t('查询失败'), humanError(error))
    } finally {
      setLookingUp(false)
    }
  }

  // If `revoke` throws, the form stays as it is and no hash is shown; the error goes on to `run`.
  async function confirmRevocation(allowance: Allowance) {
    const hash = await revoke(allowance)
    // Clears the addresses if the revoked card came from the form, but keeps the chain. The
    // comparison is by reference, so revoking the same approval from the list doesn't touch the
    // form.
    if (allowance === found) change({ token: '', spender: '' })
    void showMessage(t('已发起撤销'), [t('交易哈希:'), hash, t('上链确认后授权即清零')].join('\n'))
  }

  const card = (allowance: Allowance) => {
    const key = keyOf(allowance)
    // Matched by key, because a looked-up allowance and the one in `sent` can be different objects
    // for the same approval. Both then show the pending revocation.
    const hash = sent.find((revocation) => keyOf(revocation.allowance) === key)?.hash
    return (
      <AllowanceCard
        key={key}
        allowance={allowance}
        site={siteOf(allowance.spender)}
        signing={signing === key}
        busy={busy}
        sentHash={hash}
        onRevoke={() => void run(() => confirmRevocation(allowance), '撤销失败')}
        onSettled={(confirmed) => {
          // The entry is removed after a failure too. Without a hash, a card that is still shown
          // offers its button again.
          if (!confirmed) void showMessage(t('撤销失败'))
          if (hash) void removeSettled(hash)
        }}
      />
    )
  }

  // Approvals with a sent revocation stay listed even if `allowances` no longer has them, because
  // their card is what notices that the transaction has settled.
  const others = [...allowances, ...sent.map(({ allowance }) => allowance)]
  // Removes duplicates by key. A Map keeps the place of the first entry and the value of the last:
  // allowances A and B with a sent A give A, B, where A is the object from `sent`.
  const listed = [...new Map(others.map((allowance) => [keyOf(allowance), allowance])).values()]
  const known = spenderName(form.spender)
  const scopeNote = fmtT(
    t(
      '已查看这个钱包在 {networks} 上给出的代币和 NFT 授权。仓位控制权、借款额度,以及只靠签名或经由其他合约给出的授权不在其中。',
    ),
    { networks: NETWORKS.map((key) => getChain(key)?.name ?? key).join(', ') },
  )

  // The list doesn't wait for `status`, so approvals that are already there show above the spinner
  // or the error.
  return (
    <Screen title={t('授权管理')} style={st.screen}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        <Text style={{ color: tc.sub, lineHeight: 20 }}>
          {t(
            '查询并撤销 ERC20 代币授权(allowance)。撤销会发起一笔 approve(0) 交易,需 Face ID 确认。',
          )}
        </Text>
        {listed.length > 0 && <FieldLabel style={styles.heading}>{t('正在生效的授权')}</FieldLabel>}
        {listed.map(card)}
        {status === 'loading' && <Spinner />}
        {status === 'incomplete' && (
          <ErrorState
            text={t('有些交易暂时无法查看,这里可能缺少仍然有效的授权')}
            onRetry={() => void reload()}
          />
        )}
        {status === 'complete' &&
          (listed.length > 0 ? (
            <Text style={styles.scope}>{scopeNote}</Text>
          ) : (
            <EmptyState icon="shield" title={t('没有找到仍然有效的授权')} text={scopeNote} />
          ))}
        <ZelvCard style={{ gap: 16 }}>
          <View>
            <FieldLabel>{t('网络')}</FieldLabel>
            <SelectRow
              left={<ChainLogo chainKey={form.chain} size={24} />}
              text={getChain(form.chain)?.name ?? form.chain}
              onPress={() => setPicking(true)}
              testID="approval-network"
            />
          </View>
          <AddressField
            label={t('代币合约地址')}
            value={form.token}
            onChange={(token) => change({ token })}
          />
          <View>
            <AddressField
              label={t('授权对象 spender 地址')}
              value={form.spender}
              onChange={(spender) => change({ spender })}
            />
            {known && (
              <Text style={{ color: tc.sub, marginTop: 8 }}>{`${t('已知合约:')}${known}`}</Text>
            )}
          </View>
          <GradientButton
            label={t('查询授权额度')}
            loading={lookingUp}
            onPress={() => void lookUp()}
          />
        </ZelvCard>
        {(lookingUp || found) && (
          <View style={styles.result}>{found ? card(found) : <Spinner />}</View>
        )}
      </ScrollView>
      <NetworkPicker
        visible={picking}
        chains={NETWORKS}
        selected={form.chain}
        onPick={(chain) => change({ chain })}
        onClose={() => setPicking(false)}
      />
    </Screen>
  )
}

type FieldProps = { label: string; value: string; onChange: (text: string) => void }

/**
 * Trims each change, because pasted text often has spaces around it and `isAddress` would reject
 * them.
 */
function AddressField({ label, value, onChange }: FieldProps) {
  return (
    <View>
      <FieldLabel>{label}</FieldLabel>
      <TextInput
        value={value}
        onChangeText={(text) => onChange(text.trim())}
        placeholder="0x..."
        verbatim
        aria-label={label}
        style={[styles.input, { backgroundColor: tc.inputBg, color: tc.text }]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 32, gap: 14 },
  heading: { marginTop: 6, marginBottom: -4 },
  /** Reserves the height of the card, so that the page doesn't jump when it loads. */
  result: { minHeight: 184 },
  scope: { fontSize: 13, lineHeight: 19, color: tc.sub },
  input: { borderRadius: 10, paddingVertical: 13, paddingHorizontal: 14, fontSize: 15 },
})
