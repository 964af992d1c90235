/*
 * Reveals the private keys of a wallet on request, after a recovery code if the wallet needs one.
 * KeysView switches on the status from useReveal: reveal runs exportKeys, whose result reaches
 * Keys as the secret, and a failure arrives as a reason to show. The typed code is held in
 * KeysView and not in the form, so it survives an error and can be corrected. CodeForm and Keys
 * each call the screen guard for themselves, as they are the views with secrets on them.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useScreenGuard } from '../../platform/useScreenGuard'
import { Text } from '../../ui/Text'
import { color, ff, inRow, S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { useCopySensitive } from '../secrets/copySensitive'
import { SecretField } from '../secrets/SecretField'
import { type ExportedKey, useSession } from '../session'
import { cardText, ResultCard } from '../sheetKit'
import { DangerBox, Loading, OutlinedButton, RevealGate } from './revealKit'
import { useReveal } from './useReveal'

/**
 * A family without an entry here is shown under its own code.
 */
const families: Record<string, string> = {
  EVM: 'EVM (ETH/BNB/Polygon...)',
  TRX: 'TRON',
  SOL: 'Solana',
  BTC: 'Bitcoin',
}

/** Returns the wallet apps that accept a key in this format. */
const formats: Record<string, string> = {
  hex0x: 'MetaMask',
  hex: 'TronLink',
  base58: 'Phantom',
  wif: 'WIF · Electrum',
}

/**
 * Resolves only with at least one key. An absent list and an empty one both become an error, so
 * the ready state doesn't have to handle an empty page.
 */
async function exportKeys(walletId: number, code?: string): Promise<ExportedKey[]> {
  const { keys = [], reason } = await useSession.getState().exportLocalPrivateKeys(walletId, code)
  if (keys.length > 0) return keys
  throw new Error(
    reason === 'RECOVER_REQUIRED'
      ? '本机没有该钱包的私钥。请先用它的助记词或私钥重新导入。'
      : '该钱包没有可导出的私钥。',
  )
}

/** Shows the private keys of a wallet. Threshold wallets need the recovery code for that. */
export function KeysView({ walletId, needsCode }: { walletId: number; needsCode: boolean }) {
  const t = useT()
  const [code, setCode] = useState('')
  // The code is trimmed, and it is passed on only for wallets that need one. The second argument
  // is a message for failures.
  const { state, reveal, hide } = useReveal(
    () => exportKeys(walletId, needsCode ? code.trim() : undefined),
    '操作失败,请重试。',
  )

  switch (state.status) {
    case 'idle':
      return needsCode ? (
        <CodeForm code={code} onType={setCode} onSubmit={reveal} />
      ) : (
        <RevealGate title={t('查看/导出私钥')} onReveal={reveal} />
      )
    case 'loading':
      return <Loading />
    // With a code, the button leads back to the form, since the same code would probably fail
    // again. Without one there is nothing to change, so it tries again at once.
    case 'error':
      return (
        <ResultCard
          title={t('无法查看')}
          text={state.reason}
          action={needsCode ? t('输入恢复码') : undefined}
          onPress={needsCode ? hide : reveal}
        />
      )
    case 'ready':
      // Wallets that need a code are also the ones that get the note about keys made of two parts.
      return <Keys keys={state.secret} inParts={needsCode} />
  }
}

/**
 * The button stays disabled while the code is blank, so an export isn't started with only spaces.
 */
function CodeForm(props: { code: string; onType: (code: string) => void; onSubmit: () => void }) {
  const t = useT()
  useScreenGuard()
  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('查看/导出私钥')}</Text>
      <Text style={cardText.hint}>
        {t('MPC 钱包导出需要你的恢复码(用于取回另一半密钥在本机重组);换过码的请用最新那串。')}
      </Text>
      <SecretField
        style={{ marginBottom: 14 }}
        value={props.code}
        onChangeText={props.onType}
        placeholder={t('输入你的恢复码')}
        testID="export-code"
      />
      <GradientButton
        label={t('验证并导出私钥')}
        onPress={props.onSubmit}
        disabled={!props.code.trim()}
        testID="export-start"
      />
    </View>
  )
}

/**
 * Shows one card for each key, with the address as the React key, so addresses must differ within
 * the list.
 */
function Keys({ keys, inParts }: { keys: ExportedKey[]; inParts: boolean }) {
  const t = useT()
  useScreenGuard()
  // Here copied is compared with the key of each card, so a card changes its label only if its own
  // key was copied.
  const { copied, copy } = useCopySensitive()

  return (
    <>
      <DangerBox
        lines={[
          t('私钥是这条链上资产的完全控制权,拿到私钥的人可以转走你的全部资产。'),
          t('切勿截图或录屏,勿发送、勿粘贴到任何网站或告诉任何人。'),
        ]}
      />
      {keys.map((key) => (
        <View key={key.address} style={S.card} testID={`key-${key.family}`}>
          <View style={styles.head}>
            <Text style={styles.family}>{families[key.family] ?? key.family}</Text>
            <Text style={S.small}>{formats[key.format] ?? key.format}</Text>
          </View>
          <Text style={styles.address}>{key.address}</Text>
          <Text selectable style={styles.key}>
            {key.privateKey}
          </Text>
          <OutlinedButton
            label={t(copied === key.privateKey ? '已复制,60 秒后自动清除' : '复制私钥')}
            onPress={() => void copy(key.privateKey)}
          />
        </View>
      ))}
      {inParts && (
        <Text style={S.emptyText}>
          {t(
            'Solana 和 Sui 的密钥由两部分组成,其他钱包无法导入,所以不能导出。请先把这两条链上的资产转到别的地址。',
          )}
        </Text>
      )}
      <Text style={S.emptyText}>
        {t('复制后请立即粘贴到目标钱包并清空剪贴板。关闭此页后私钥不再保留。')}
      </Text>
    </>
  )
}

const styles = StyleSheet.create({
  head: { ...inRow, justifyContent: 'space-between', gap: 8 },
  family: { flexShrink: 1, fontFamily: ff.bodySemi, fontSize: 15, color: color.text },
  address: { fontFamily: ff.mono, fontSize: 12, color: color.muted, marginTop: 6 },
  key: {
    marginVertical: 12,
    padding: 12,
    borderRadius: theme.radius.sm,
    overflow: 'hidden',
    fontFamily: ff.mono,
    fontSize: 13,
    lineHeight: 20,
    color: color.text,
    backgroundColor: color.surface2,
  },
})
