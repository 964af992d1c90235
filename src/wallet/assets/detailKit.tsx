import * as Clipboard from 'expo-clipboard'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { translate, useI18n } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { BackButton } from '../../ui/BackButton'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

export function DetailHeader(props: { title: string; onBack: () => void; left?: ReactNode }) {
  return (
    <View style={styles.header}>
      <BackButton onPress={props.onBack} />
      {props.left}
      <Text numberOfLines={1} style={styles.title}>
        {props.title}
      </Text>
    </View>
  )
}

export function DetailSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <>
      <Text style={styles.section}>{title}</Text>
      <View style={[S.card, { paddingVertical: 4 }]}>{children}</View>
    </>
  )
}

export function DetailButton(props: { label: string; ghost?: boolean; onPress: () => void }) {
  return (
    <Pressable
      style={[S.btn, styles.button, props.ghost && styles.ghost]}
      onPress={props.onPress}
      accessibilityRole="button"
    >
      <Text style={props.ghost ? S.btnGhostText : S.btnText}>{props.label}</Text>
    </Pressable>
  )
}

export async function copyContract(contract: string) {
  await Clipboard.setStringAsync(contract)
  Alert.alert(translate(useI18n.getState().lang, '已复制合约地址'), contract)
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, height: 52, paddingHorizontal: 16 },
  title: { flex: 1, fontFamily: theme.ff.bold, fontSize: 17, color: theme.color.text },
  section: {
    marginTop: 8,
    marginBottom: 8,
    marginStart: 4,
    fontSize: 12,
    letterSpacing: 0.6,
    textTransform: 'uppercase',
    fontFamily: theme.ff.bodySemi,
    color: theme.color.muted,
  },
  button: { flex: 1, width: undefined },
  ghost: { backgroundColor: theme.color.surface },
})
