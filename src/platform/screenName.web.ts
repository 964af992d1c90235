import { useContext, useEffect, useLayoutEffect, useRef } from 'react'
import { InFront } from './inFront'
import type { UseFocusBack, UseScreenName } from './screenName.types'

/** The headers that show, the newest last. */
const shown: { name: string }[] = []

function nameThePage() {
  const name = shown.at(-1)?.name ?? 'Zelvian'
  document.title = name === 'Zelvian' ? name : `${name} · Zelvian`
}

let speaker: HTMLElement | undefined

/** Browsers read out what changes in such an element, but not the title of the page. */
function say(name: string) {
  if (!speaker) {
    speaker = document.createElement('div')
    speaker.ariaLive = 'polite'
    speaker.style.cssText = 'position:fixed;width:1px;height:1px;overflow:hidden;opacity:0'
    document.body.append(speaker)
  }
  speaker.textContent = name
}

export const useScreenName: UseScreenName = (name) => {
  const isInFront = useContext(InFront)
  useEffect(() => {
    if (!isInFront || !name) return
    const own = { name }
    shown.push(own)
    nameThePage()
    say(name)
    return () => {
      shown.splice(shown.indexOf(own), 1)
      nameThePage()
    }
  }, [isInFront, name])
}

export const useFocusBack: UseFocusBack = (isFocused) => {
  const used = useRef<Element | null>(null)
  useLayoutEffect(() => {
    if (!isFocused) return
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
