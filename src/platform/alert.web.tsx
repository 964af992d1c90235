/*
 * Draws alerts for browsers, one at a time. `Alert.alert` can be called from anywhere and appends
 * to a shared queue, whose first entry `AlertHost` shows in the alert layer. Closing removes that
 * entry and then runs the callback of the chosen button, so the next alert appears by itself.
 * Nothing is visible unless `AlertHost` is mounted.
 */
import { useEffect, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { create } from 'zustand'
import { useT } from '../i18n/i18n'
import { Text } from '../ui/Text'
import { centred, S, theme } from '../ui/theme'
import type { AlertApi, AlertButton, AlertOptions } from './alert.types'
import { TopLayer } from './TopLayer'

type Waiting = {
  id: number
  title: string
  message?: string
  buttons: AlertButton[]
  options?: AlertOptions
}

/** Pending alerts. The oldest one is visible. */
const useAlerts = create<{ waiting: Waiting[] }>()(() => ({ waiting: [] }))
/**
 * Gives each alert its own key, even if two have the same texts.
 */
let lastId = 0

export const Alert: AlertApi = {
  alert(title, message, buttons, options) {
    // A missing or empty list becomes one button without text or action. It gets the default
    // label, and pressing it only closes the alert.
    const shown = buttons?.length ? buttons : [{}]
    lastId += 1
    const next = { id: lastId, title, message, buttons: shown, options }
    useAlerts.setState(({ waiting }) => ({ waiting: [...waiting, next] }))
  },
}

export function AlertHost() {
  const current = useAlerts((state) => state.waiting[0])

  const close = (then?: () => void) => {
    if (!current) return
    // A double tap must not close the next alert, too.
    if (useAlerts.getState().waiting[0] !== current) return
    // The alert leaves the queue before its callback runs, so an alert opened by the callback
    // lines up behind those already waiting.
    useAlerts.setState(({ waiting }) => ({ waiting: waiting.slice(1) }))
    then?.()
  }

  // Handles the back action, Escape and a press beside the card. It acts like the cancel button
  // or, without one, like the only button. Otherwise, the alert closes only if it is `cancelable`:
  // with "Delete" and "Keep", neither of them a cancel button, nothing happens by default.
  const dismiss = () => {
    if (!current) return
    const { buttons, options } = current
    const harmless =
      buttons.find((button) => button.style === 'cancel') ??
      (buttons.length === 1 ? buttons[0] : undefined)
    if (harmless) close(harmless.onPress)
    else if (options?.cancelable) close(options.onDismiss)
  }

  return (
    <TopLayer visible={current !== undefined} level="alert" onBack={dismiss}>
      {current && (
        <AlertCard key={current.id} alert={current} onPress={close} onDismiss={dismiss} />
      )}
    </TopLayer>
  )
}

/** Longer labels don't fit into half of the card. */
const longWord = () => (document.body.clientWidth < 360 ? /\S{10}/ : /\S{16}/)

type CardProps = {
  alert: Waiting
  onPress(then?: () => void): void
  onDismiss(): void
}

function AlertCard({ alert, onPress, onDismiss }: CardProps) {
  const t = useT()
  const { title, message, buttons } = alert
  const main = useRef<View>(null)
  // The layer stays open between two queued alerts and doesn't move the focus again. Each card is
  // mounted anew because of its key, so this effect focuses the button of every alert.
  useEffect(() => main.current?.focus(), [])

  // Counts characters without a space between them, not the whole label. "Delete everything" has a
  // run of 10, so it leads to a column on a body narrower than 360 pixels and still fits a row on
  // wider ones. Three or more buttons always form a column.
  const inRow = buttons.length <= 2 && !buttons.some(({ text = '' }) => longWord().test(text))
  // As on iOS, "Cancel" is on the left of a row and at the bottom of a column.
  const cancelRank = ({ style }: AlertButton) => (style === 'cancel' ? 1 : 0) * (inRow ? -1 : 1)
  // Sorts a copy, since the array may belong to the caller. Only the cancel button moves; the
  // others keep their order.
  const ordered = [...buttons].sort((a, b) => cancelRank(a) - cancelRank(b))

  // Pressing Enter must not trigger a destructive action.
  const isSafe = ({ style }: AlertButton) => style !== 'destructive'
  // Picks the last suitable button of a row and the first of a column. In the row "Cancel",
  // "Delete", that is "Cancel"; in the column "Delete", "Keep", "Cancel", it is "Keep".
  const usual = inRow ? ordered.findLastIndex(isSafe) : ordered.findIndex(isSafe)

  return (
    <View style={dialog.screen}>
      <Pressable style={StyleSheet.absoluteFill} onPress={onDismiss} tabIndex={-1} />
      <View role="alertdialog" aria-label={title} style={dialog.card} testID="alert">
        {!!title && <Text style={styles.title}>{title}</Text>}
        {!!message && <Text style={styles.message}>{message}</Text>}
        <View style={inRow ? styles.row : styles.column}>
          {ordered.map((button, index) => (
            <Pressable
              key={index}
              ref={index === usual ? main : undefined}
              role="button"
              onPress={() => onPress(button.onPress)}
              style={({ pressed }) => [
                styles.button,
                inRow && styles.buttonInRow,
                button.style === 'cancel' && styles.cancel,
                pressed && styles.pressed,
              ]}
            >
              <Text
                style={[
                  styles.label,
                  button.style === 'cancel' && S.muted,
                  button.style === 'destructive' && S.red,
                ]}
              >
                {button.text ?? t('好的')}
              </Text>
            </Pressable>
          ))}
        </View>
      </View>
    </View>
  )
}

const { color, ff, radius } = theme

/** Shared with the simulated biometric prompt. */
export const dialog = StyleSheet.create({
  screen: { ...centred, flex: 1, padding: 32, backgroundColor: 'rgba(13,21,38,0.45)' },
  card: {
    width: '100%',
    maxWidth: 320,
    maxHeight: '100%',
    padding: 20,
    gap: 8,
    borderRadius: radius.xl,
    backgroundColor: color.surface,
    boxShadow: '0 18px 50px rgba(13,21,38,0.28)',
  },
})

/**
 * The message is the part that shrinks and scrolls when the card reaches its maximum height, so
 * that the buttons stay in view below a long text.
 */
const styles = StyleSheet.create({
  title: {
    fontFamily: ff.bold,
    fontSize: 17,
    lineHeight: 23,
    color: color.text,
    textAlign: 'center',
  },
  message: {
    flexShrink: 1,
    overflow: 'scroll',
    fontSize: 14,
    lineHeight: 20,
    color: color.muted,
    textAlign: 'center',
  },
  row: { flexDirection: 'row', gap: 10, marginTop: 12 },
  column: { gap: 8, marginTop: 12 },
  button: {
    ...centred,
    minHeight: 44,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: radius.md,
    backgroundColor: color.primaryTint,
  },
  buttonInRow: { flex: 1 },
  cancel: { backgroundColor: color.surface2 },
  pressed: { opacity: 0.6 },
  label: { fontFamily: ff.bodySemi, fontSize: 15, color: color.primaryH, textAlign: 'center' },
})
