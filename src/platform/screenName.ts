import { useContext, useEffect, useLayoutEffect, useRef } from 'react'
import { Platform } from 'react-native'
import { ScreenFocus } from './screenFocus'

// Phones see to both by themselves.
const isWeb = Platform.OS === 'web'

/** The headers that show, the newest last. */
const shown: { name: string }[] = []

function setPageTitle() {
  const name = shown.at(-1)?.name ?? 'Zelvian'
  document.title = name === 'Zelvian' ? name : `${name} · Zelvian`
}

let speaker: HTMLElement | undefined

/** Browsers read out what changes in such an element, but not the title of the page. */
function announce(name: string) {
  if (!speaker) {
    speaker = document.createElement('div')
    speaker.ariaLive = 'polite'
    speaker.style.cssText = 'position:fixed;width:1px;height:1px;overflow:hidden;opacity:0'
    document.body.append(speaker)
  }
  speaker.textContent = name
}

/** Tells whoever listens to the screen, or goes by keyboard, where they are. */
export function useScreenName(name: string) {
  const isInFront = useContext(ScreenFocus)
  useEffect(() => {
    if (!isWeb || !isInFront || !name) return
    const own = { name }
    shown.push(own)
    setPageTitle()
    announce(name)
    return () => {
      shown.splice(shown.indexOf(own), 1)
      setPageTitle()
    }
  }, [isInFront, name])
}

/** On the way back to a screen, brings the keyboard to the button that led away from it. */
export function useRestoreFocus(isFocused: boolean) {
  const used = useRef<Element | null>(null)
  useLayoutEffect(() => {
    if (!isWeb || !isFocused) return
    const { current } = used
    // A field would open the keyboard of a phone.
    if (current instanceof HTMLElement && !current.matches('input, textarea')) {
      current.focus({ preventScroll: true })
    }
    return () => {
      used.current = document.activeElement
    }
  }, [isFocused])
}
