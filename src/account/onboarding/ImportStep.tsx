import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { cardText, LinkButton } from '../sheetKit'
import type { ImportDraft, PrivateKeyFlow } from './usePrivateKeyWallet'

function placeholderOf({ kind, chain }: ImportDraft): string {
  if (kind === 'mnemonic') return '输入 12 或 24 个助记词,用空格分隔'
  return chain === 'SOL' ? '输入 Base58 私钥' : '输入 0x 开头的十六进制私钥'
}

/** Takes a recovery phrase or a private key from another wallet. */
export function ImportStep({ flow }: { flow: PrivateKeyFlow }) {
  const t = useT()
  const { draft } = flow
  const { kind, chain, secret } = draft

  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('导入钱包')}</Text>
      <Switch
        value={kind}
        options={{ mnemonic: t('助记词'), privatekey: t('私钥') }}
        onChange={(next) => flow.change({ kind: next })}
      />
      {kind === 'privatekey' && (
        <>
          <Text style={S.label}>{t('私钥类型')}</Text>
          <Switch
            value={chain}
            options={{ EVM: t('EVM / TRX / BTC'), SOL: t('Solana') }}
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
      <TextInput
        style={[S.input, styles.secret]}
        value={secret}
        onChangeText={(text) => flow.change({ secret: text })}
        multiline
        autoCapitalize="none"
        autoCorrect={false}
        spellCheck={false}
        autoComplete="off"
        placeholder={t(placeholderOf(draft))}
        placeholderTextColor={theme.color.muted}
        accessibilityLabel={t(kind === 'mnemonic' ? '助记词' : '私钥')}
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

function Switch<Value extends string>(props: {
  value: Value
  options: Record<Value, string>
  onChange: (value: Value) => void
}) {
  return (
    <View style={styles.switch} accessibilityRole="tablist">
      {(Object.keys(props.options) as Value[]).map((value) => {
        const on = value === props.value
        return (
          <Pressable
            key={value}
            onPress={() => props.onChange(value)}
            accessibilityRole="tab"
            aria-selected={on}
            style={[styles.option, on && styles.optionOn]}
          >
            <Text style={[styles.optionText, on && { color: theme.color.text }]}>
              {props.options[value]}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  switch: {
    flexDirection: 'row',
    padding: 4,
    marginTop: 8,
    marginBottom: 14,
    borderRadius: theme.radius.md,
    backgroundColor: theme.color.surface2,
  },
  option: { flex: 1, alignItems: 'center', paddingVertical: 9, borderRadius: theme.radius.sm },
  optionOn: { backgroundColor: theme.color.surface },
  optionText: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: theme.color.muted },
  secret: { minHeight: 104, textAlignVertical: 'top', lineHeight: 22 },
})
