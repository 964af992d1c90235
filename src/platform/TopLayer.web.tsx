/*
 * Draws each open layer into an element of its own at the end of the body, stacked by the z-index
 * of its level. While a blocking layer is open, it also takes the back action and the keyboard
 * focus. All blocking layers share one sorted list of focus traps, and the last entry decides
 * where the focus goes and who gets Escape.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { StyleSheet, View } from 'react-native'
import { useBackCloses } from './backGesture'
import type { Level, TopLayerProps } from './TopLayer.types'

// Modals of react-native-web have the z-index 9999 and are outside the app's element.
const HEIGHT: Record<Level, number> = {
  dialog: 20_000,
  alert: 21_000,
  cover: 22_000,
  prompt: 23_000,
}

/** A full-screen layer above everything, including open modals. */
export function TopLayer({ visible, level = 'cover', ...props }: TopLayerProps) {
  // Closing unmounts the layer, and the cleanups then remove its element, back handler and focus
  // trap.
  return visible ? <OpenLayer level={level} {...props} /> : null
}

type OpenLayerProps = Omit<TopLayerProps, 'visible'> & { level: Level; children?: ReactNode }

function OpenLayer({ level, blocking = true, onBack, children }: OpenLayerProps) {
  const [element] = useState(() => document.createElement('div'))
  // Keeps a new `onBack` from running the effects again, which would move the focus.
  const back = useRef(onBack)
  back.current = onBack
  // A blocking layer without `onBack` still takes the back action and ignores it, so nothing below
  // closes.
  useBackCloses(blocking ? () => onBack?.() : null, HEIGHT[level])

  useLayoutEffect(() => {
    Object.assign(element.style, {
      position: 'fixed',
      inset: '0',
      display: 'flex',
      zIndex: String(HEIGHT[level]),
      pointerEvents: blocking ? 'auto' : 'none',
    })
    // This effect must stay before the next one, because an element outside the document can't
    // take the focus.
    document.body.append(element)
    return () => element.remove()
  }, [element, level, blocking])

  useLayoutEffect(() => {
    if (!blocking) return
    return trapFocus({ element, height: HEIGHT[level], back: () => back.current?.() })
  }, [element, level, blocking])

  return createPortal(
    <View style={[styles.fill, !blocking && styles.open]}>{children}</View>,
    element,
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 }, open: { pointerEvents: 'none' } })

type Holder = { element: HTMLElement; height: number; back(): void }

const focusTraps: Holder[] = []

/** Moves the focus into the highest layer. Returns the function to restore it. */
function trapFocus(trap: Holder): () => void {
  const before = document.activeElement
  if (focusTraps.length === 0) {
    // Listeners on the window run before those of the modals below, which would take the focus back or
    // close at Escape.
    window.addEventListener('focus', onFocus, true)
    window.addEventListener('keyup', onKeyUp, true)
  }
  focusTraps.push(trap)
  // Sorting is stable, so the newest of equal layers comes last. A dialog (20,000) that opens
  // under the cover (22,000) goes before it and doesn't get the focus.
  focusTraps.sort((a, b) => a.height - b.height)
  moveFocusToTop()

  return () => {
    focusTraps.splice(focusTraps.indexOf(trap), 1)
    if (focusTraps.length === 0) {
      window.removeEventListener('focus', onFocus, true)
      window.removeEventListener('keyup', onKeyUp, true)
    }
    // If another layer is still open and `before` is outside it, the next call takes the focus
    // back.
    if (before instanceof HTMLElement && before.isConnected) before.focus()
    moveFocusToTop()
  }
}

function moveFocusToTop() {
  const top = focusTraps.at(-1)
  const focused = document.activeElement
  // This also ends the loop in which focusing an element calls `onFocus`, which calls this
  // function again.
  if (!top || top.element.contains(focused)) return
  const inside = top.element.querySelector<HTMLElement>('[tabindex="0"], button, input, textarea')
  if (inside) inside.focus()
  else if (focused instanceof HTMLElement) focused.blur()
}

function onFocus(event: FocusEvent) {
  // The browser window itself got the focus, not an element in it.
  if (event.target === window) return
  event.stopImmediatePropagation()
  moveFocusToTop()
}

function onKeyUp(event: KeyboardEvent) {
  if (event.key !== 'Escape') return
  event.stopImmediatePropagation()
  focusTraps.at(-1)?.back()
}
