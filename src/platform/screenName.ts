import { useContext, useEffect, useLayoutEffect, useRef } from 'react'
import { Platform } from 'react-native'
import { ScreenFocus } from './screenFocus'

// Phones do both by themselves.
const isWeb = Platform.OS === 'web'

/** Visible headers, the newest last. */
const shown: { name: string }[] = []

function setPageTitle() {
  const name = shown.at(-1)?.name ?? 'Zelvian'
  document.title = name === 'Zelvian' ? name : `${name} · Zelvian`
}

let speaker: HTMLElement | undefined

/** Screen readers announce changes of a live region, but not of the page title. */
function announce(name: string) {
  if (!speaker) {
    speaker = document.createElement('div')
    speaker.ariaLive = 'polite'
    speaker.style.cssText = 'position:fixed;width:1px;height:1px;overflow:hidden;opacity:0'
    document.body.append(speaker)
  }
  speaker.textContent = name
}

/** Announces the screen's name to screen readers, and moves the keyboard focus to it. */
export function useScreenName(name: string) {
  const isInFront = useContext(ScreenFocus)
  useEffect(() => {
    if (!isWeb || !isInFront || !name) return
    const entry = { name }
    shown.push(entry)
    setPageTitle()
    announce(name)
    return () => {
      shown.splice(shown.indexOf(entry), 1)
      setPageTitle()
    }
  }, [isInFront, name])
}

/** Focus restoration: when the user returns to a screen, focuses the button that opened the next one. */
export function useRestoreFocus(isFocused: boolean) {
  const used = useRef<Element | null>(null)
  useLayoutEffect(() => {
    if (!isWeb || !isFocused) return
    const { current } = used
    // Focusing a field would open the keyboard of a phone.
    if (current instanceof HTMLElement && !current.matches('input, textarea')) {
      current.focus({ preventScroll: true })
    }
    return () => {
      used.current = document.activeElement
    }
  }, [isFocused])
}
