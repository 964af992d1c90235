/*
 * Renders the import form: the user picks a phrase or a private key, for a key also its chain
 * type, and enters the secret. The form keeps no state of its own. Its controls write to the draft
 * through `flow.change`, and the new values come back in `flow.draft`, from which the labels, the
 * hint and the chain picker follow. The import button calls `flow.discover` and stays disabled
 * while the secret is empty or only whitespace.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Segmented } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { ff, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { SecretField } from '../secrets/SecretField'
import { cardText } from '../sheetKit'
import type { ImportDraft, PrivateKeyFlow } from './usePrivateKeyWallet'

function placeholderOf({ kind, chain }: ImportDraft): string {
  // The chain matters only for private keys, so a phrase is handled before looking at it.
  if (kind === 'mnemonic') return '输入 12 或 24 个助记词,用空格分隔'
  // EVM, TRX and BTC share one secp256k1 key and so one placeholder; a Solana key is an ed25519
  // key in Base58.
  return chain === 'SOL' ? '输入 Base58 私钥' : '输入 0x 开头的十六进制私钥'
}

/** The form for a recovery phrase or private key of another wallet. */
export function ImportStep({ flow }: { flow: PrivateKeyFlow }) {
  const t = useT()
  // Each control passes only its own field to `flow.change`. What becomes of the others, such as
  // the secret when the kind changes, is decided there.
  const { draft } = flow
  const { kind, chain, secret } = draft

  // The secret field turns off automatic capitals because Base58 is case-sensitive: one changed
  // letter would spoil the key.
  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('导入钱包')}</Text>
      <Segmented
        style={styles.choice}
        value={kind}
        options={[
          { key: 'mnemonic', label: t('助记词') },
          { key: 'privatekey', label: t('私钥') },
        ]}
        onChange={(next) => flow.change({ kind: next })}
      />
      {kind === 'privatekey' && (
        <>
          <Text style={S.label}>{t('私钥类型')}</Text>
          <Segmented
            style={styles.choice}
            value={chain}
            options={[
              { key: 'EVM', label: t('EVM / TRX / BTC') },
              { key: 'SOL', label: t('Solana') },
            ]}
            onChange={(next) => flow.change({ chain: next })}
          />
          <Text style={[cardText.small, { marginTop: -4, marginBottom: 14 }]}>
            {t(
              chain === 'SOL'
                ? 'Solana 使用 ed25519,私钥仅对应 SOL 地址。'
                : '一个 secp256k1 私钥可同时得到 EVM、TRX、BTC 地址。',
            )}
          </Text>
        </>
      )}
      <Text style={S.label}>{t(kind === 'mnemonic' ? '助记词' : '私钥')}</Text>
      <SecretField
        style={styles.secret}
        value={secret}
        onChangeText={(text) => flow.change({ secret: text })}
        multiline
        autoCapitalize="none"
        placeholder={t(placeholderOf(draft))}
        aria-label={t(kind === 'mnemonic' ? '助记词' : '私钥')}
        testID="import-secret"
      />
      <Text style={[cardText.small, { marginBottom: 14 }]}>
        {t('私钥 / 助记词只在本机处理并加密保存,绝不会上传服务器。请确认周围环境安全。')}
      </Text>
      <GradientButton
        label={t('导入')}
        onPress={flow.discover}
        disabled={!secret.trim()}
        testID="import-start"
      />
      <LinkButton label={t('返回上一步')} onPress={flow.open} />
    </View>
  )
}

const styles = StyleSheet.create({
  choice: { marginTop: 8, marginBottom: 14 },
  secret: { fontFamily: ff.body, minHeight: 104, textAlignVertical: 'top', lineHeight: 22 },
})
