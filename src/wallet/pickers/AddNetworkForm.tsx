/*
 * Lets the user add an EVM network by hand, with help from its node. The parent owns the typed
 * values, so they can outlive this form. useDetection asks the node at the entered URL for its
 * chain, and the answer fills in the chain ID and whichever of name and symbol are blank. Saving
 * stores the network, empties the fields and then tells the parent.
 */
import { type Dispatch, type SetStateAction, useEffect, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { Field } from '../../ui/Field'
import { humanError } from '../../ui/humanError'
import { Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { centred } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { useBusy } from '../../ui/useBusy'
import { useLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import { customNetwork, saveCustomNetwork } from './customNetworks'
import { type DetectedChain, detectChainInfo } from './detectChainInfo'

/**
 * Serves as both the blank form and the type of the typed values. The chain ID is a string too,
 * since it is edited as text.
 */
export const EMPTY = { rpcUrl: '', chainId: '', name: '', symbol: '', explorerUrl: '' }

type Props = {
  typed: typeof EMPTY
  setTyped: Dispatch<SetStateAction<typeof EMPTY>>
  onSaved: () => void
}

export function AddNetworkForm({ typed, setTyped, onSaved }: Props) {
  const t = useT()
  const { busy: saving, run } = useBusy()
  // The detected chain ID replaces a typed one, but a name or symbol from the user stays. With the
  // name "Mine" and a blank symbol, an answer of 146, "Sonic" and "S" gives "146", "Mine" and "S".
  const detection = useDetection(typed.rpcUrl, ({ chainId, name = '', symbol = '' }) =>
    setTyped((current) => ({
      ...current,
      chainId: String(chainId),
      name: current.name.trim() ? current.name : name,
      symbol: current.symbol.trim() ? current.symbol : symbol,
    })),
  )

  // Binds a text field to one typed value. Updating from the current state keeps a change that a
  // detection made in the meantime.
  const edit = (field: keyof typeof EMPTY) => ({
    value: typed[field],
    onChangeText: (text: string) => setTyped((current) => ({ ...current, [field]: text })),
  })

  // The detected values belong to the previous URL.
  const editAddress = (rpcUrl: string) =>
    setTyped((current) => {
      // Spaces around the URL don't make it another node. After a finished detection, a different
      // URL clears the chain ID, name and symbol, even those typed by hand. The explorer URL
      // stays, because detection doesn't fill it.
      const isOther = rpcUrl.trim() !== current.rpcUrl.trim()
      return isOther && detection.status === 'ready'
        ? { ...EMPTY, rpcUrl, explorerUrl: current.explorerUrl }
        : { ...current, rpcUrl }
    })

  // The order matters: if building or storing the network throws, the fields keep their values for
  // another try and the parent isn't told.
  async function save() {
    await saveCustomNetwork(customNetwork(typed))
    setTyped(EMPTY)
    onSaved()
  }

  const { status } = detection
  // A quiet detection leaves the button enabled, so that a tap can still make its result visible.
  const cannotDetect = detection.isAskedFor || !typed.rpcUrl.trim()
  return (
    <ScrollView {...besideKeyboard} contentContainerStyle={styles.form}>
      <Text style={styles.note}>{t('仅支持 EVM 链。填入 RPC 后自动识别 Chain ID 与名称。')}</Text>
      <Field
        label="RPC URL"
        placeholder="https://..."
        keyboardType="url"
        verbatim
        onBlur={() => {
          // Leaving the field doesn't repeat a finished detection or disturb a running one, but
          // gives a failed one another try.
          if (status === 'none' || status === 'failed') detection.run({ quiet: true })
        }}
        value={typed.rpcUrl}
        onChangeText={editAddress}
      />
      <Touch
        disabled={cannotDetect}
        onPress={() => detection.run({ quiet: false })}
        style={({ pressed }) => [
          styles.detect,
          cannotDetect && { opacity: 0.5 },
          pressed && { opacity: 0.8 },
        ]}
      >
        {/* Keep the label in place while loading, so that a tap that has begun on it isn't lost. */}
        <Text style={[styles.detectText, status === 'loading' && { opacity: 0 }]}>
          {status === 'ready' ? t('重新识别') : t('自动识别')}
        </Text>
        {status === 'loading' && (
          <ActivityIndicator size="small" color={tc.chipText} style={styles.detecting} />
        )}
      </Touch>
      <Field
        label="Chain ID"
        placeholder={t('自动识别或手填')}
        keyboardType="number-pad"
        {...edit('chainId')}
      />
      <Field label={t('网络名称')} placeholder={t('例如 Sonic')} {...edit('name')} />
      <Field
        label={t('原生币符号')}
        placeholder={t('例如 S / ETH')}
        autoCapitalize="characters"
        {...edit('symbol')}
      />
      <Field
        label={t('区块浏览器(可选)')}
        placeholder="https://..."
        keyboardType="url"
        verbatim
        {...edit('explorerUrl')}
      />
      <GradientButton
        label={saving ? t('保存中…') : t('保存网络')}
        disabled={saving}
        onPress={() => void run(save, '保存失败')}
        style={styles.save}
      />
    </ScrollView>
  )
}

/**
 * Asks the entered node for its chain. With `quiet`, errors aren't shown. Tapping the button first
 * removes the focus from the field, which starts a quiet detection, and then makes its errors visible.
 */
function useDetection(typed: string, onDetected: (chain: DetectedChain) => void) {
  const t = useT()
  const rpcUrl = typed.trim()
  // Remembers the URL of the last request and whether it was quiet. Editing the URL makes the two
  // differ, which puts the status back to "none". The test for an empty URL is needed because the
  // initial state holds one as well.
  const [asked, setAsked] = useState({ rpcUrl: '', quiet: true })
  const isAsked = rpcUrl !== '' && asked.rpcUrl === rpcUrl
  // Without a request for the current URL the key is null, so typing alone doesn't contact a node.
  const { load, retry } = useLoad(isAsked ? rpcUrl : null, () => detectChainInfo(rpcUrl))

  // Depends on the load alone, so an edit to the form doesn't fill in the same answer again. The
  // quiet flag is read when the result arrives, which lets a later tap decide whether messages
  // appear. A quiet success fills the fields without a message.
  useEffect(() => {
    if (load.status === 'ready') onDetected(load.answer)
    if (asked.quiet) return
    if (load.status === 'ready') void showMessage(t('已识别'), detectedText(load.answer, t))
    if (load.status === 'failed') void showMessage(t('自动识别失败'), humanError(load.error))
  }, [load])

  function run({ quiet }: { quiet: boolean }) {
    if (/^https?:\/\//.test(rpcUrl)) {
      setAsked({ rpcUrl, quiet })
      // A new URL loads because the key changes. The same URL needs an explicit retry, but not
      // while its request is still running.
      if (isAsked && load.status !== 'loading') void retry()
    } else if (!quiet) void showMessage(t('请先填写 RPC URL'))
  }

  const status = isAsked ? load.status : 'none'
  return { status, isAskedFor: status === 'loading' && !asked.quiet, run }
}

/**
 * A chain without a known name gives a text with its ID that asks the user to fill in the name.
 */
function detectedText({ chainId, name }: DetectedChain, t: (text: string) => string): string {
  return name
    ? fmtT(t('{name}(Chain ID {id})'), { name, id: chainId })
    : `${t('Chain ID =')} ${chainId}${t(',未在链表中,请手动补名称')}`
}

const styles = StyleSheet.create({
  form: { paddingHorizontal: 20, paddingBottom: 24, gap: 16 },
  note: { fontSize: 13, lineHeight: 19, color: tc.sub },
  detect: { ...centred, height: 42, borderRadius: 12, marginTop: -4, backgroundColor: tc.chipBg },
  detecting: { position: 'absolute', pointerEvents: 'none' },
  detectText: { fontSize: 14, fontWeight: '700', color: tc.chipText },
  save: { marginTop: 8 },
})
