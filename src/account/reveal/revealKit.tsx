/*
 * Draws the shared parts of the views that show secrets: the cover with its button, the warning
 * box and the loading card. RevealGate wraps TapToReveal in a card with fixed text about
 * authentication, while SeedBackupFlow uses TapToReveal directly with its own wording. Nothing
 * here holds state or a secret: a press calls the function passed in, and the caller decides what
 * to show next.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, S, theme } from '../../ui/theme'
import { cardText, Working } from '../sheetKit'

/** Covers a secret until the user asks to see it. */
export function TapToReveal(props: { text: string; action: string; onPress: () => void }) {
  return (
    <View style={styles.cover}>
      <Icon name="shield" size={32} color={color.muted} />
      <Text style={styles.coverText}>{props.text}</Text>
      <OutlinedButton label={props.action} onPress={props.onPress} testID="reveal" />
    </View>
  )
}

export function OutlinedButton(props: { label: string; onPress: () => void; testID?: string }) {
  return (
    <Touch
      onPress={props.onPress}
      testID={props.testID}
      style={({ pressed }) => [styles.outlined, pressed && { opacity: 0.6 }]}
    >
      <Text style={styles.outlinedText}>{props.label}</Text>
    </Touch>
  )
}

/**
 * The text of a line is also its React key, so the lines passed in must differ from each other.
 */
export function DangerBox({ lines }: { lines: string[] }) {
  return (
    <View style={styles.danger}>
      {lines.map((line) => (
        <Text key={line} style={styles.dangerText}>
          {line}
        </Text>
      ))}
    </View>
  )
}

/**
 * The gate doesn't authenticate anyone by itself. In SeedView, onReveal is the reveal function of
 * useReveal, which starts the export and thereby replaces this card with Loading.
 */
export function RevealGate({ title, onReveal }: { title: string; onReveal: () => void }) {
  const t = useT()
  return (
    <View style={S.card}>
      <Text style={cardText.title}>{title}</Text>
      <TapToReveal
        text={t('确认周围无人偷窥后,验证身份查看。')}
        action={t('验证身份并显示')}
        onPress={onReveal}
      />
    </View>
  )
}

/**
 * SeedBackup shows this card in the idle state too, because it starts its export in an effect
 * after the first render.
 */
export function Loading() {
  const t = useT()
  return (
    <View style={S.card}>
      <Working text={t('正在验证身份…')} />
    </View>
  )
}

const styles = StyleSheet.create({
  cover: {
    alignItems: 'center',
    gap: 14,
    paddingVertical: 28,
    paddingHorizontal: 20,
    borderRadius: theme.radius.lg,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: '#B9C4D3',
    backgroundColor: color.bg,
  },
  coverText: { fontSize: 14, lineHeight: 21, color: color.muted, textAlign: 'center' },
  outlined: {
    alignItems: 'center',
    paddingVertical: 11,
    paddingHorizontal: 18,
    borderRadius: theme.radius.md,
    borderWidth: 1.5,
    borderColor: color.primary,
  },
  outlinedText: {
    fontFamily: ff.bodySemi,
    fontSize: 14,
    color: color.blueInk,
    textAlign: 'center',
  },
  danger: {
    gap: 6,
    padding: 14,
    marginTop: 6,
    marginBottom: 14,
    borderRadius: theme.radius.md,
    backgroundColor: 'rgba(255,77,94,0.1)',
  },
  dangerText: { fontSize: 13, lineHeight: 19, color: '#C42F3F' },
})
