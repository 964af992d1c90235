import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, ff, theme } from '../../ui/theme'
import { useCopySensitive } from '../secrets/copySensitive'

/** Shows a recovery code to write down, with a button to copy it. */
export function CodeToKeep({ code }: { code: string }) {
  const t = useT()
  const { copied, copy } = useCopySensitive()

  return (
    <>
      <View style={styles.frame}>
        <Text selectable style={styles.code} testID="recovery-code">
          {inLines(code)}
        </Text>
      </View>
      <LinkButton
        label={copied ? t('已复制,60 秒后自动清除') : t('复制')}
        onPress={() => void copy(code)}
      />
      <Text style={styles.warning}>
        {t('恢复码加上你的邮箱就能接管这个钱包,务必抄在纸上离线保管,不要截图或存到联网的地方。')}
      </Text>
    </>
  )
}

/** Puts three groups on each line, without a hyphen at the end, which could look like a part of the code. */
const inLines = (code: string) => code.replace(/((?:[^-]+-){2}[^-]+)-/g, '$1\n')

/** The checkbox that confirms that the code is on paper. */
export function WrittenDown({
  checked,
  onChange,
}: {
  checked: boolean
  onChange: (on: boolean) => void
}) {
  const t = useT()
  return (
    <CheckRow
      label={t('我已离线安全地抄写了恢复码')}
      on={checked}
      onToggle={onChange}
      style={{ marginBottom: 14 }}
    />
  )
}

const styles = StyleSheet.create({
  frame: {
    marginTop: 16,
    padding: 16,
    alignItems: 'center',
    borderRadius: theme.radius.md,
    backgroundColor: color.surface2,
  },
  warning: { fontSize: 14, lineHeight: 20, color: color.redInk },
  code: {
    textAlign: 'center',
    fontFamily: ff.monoBold,
    fontSize: 17,
    lineHeight: 28,
    color: color.text,
  },
})
