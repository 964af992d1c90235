import { create } from 'zustand'

/**
 * One media element for each player ("player-1") and each member who is heard or seen ("uid-7").
 * Elements play only while they are in the document, so those without a visible place are in a hidden
 * container.
 */
export const useMediaElements = create<Record<string, HTMLVideoElement>>()(() => ({}))

const hiddenContainer = document.createElement('div')
hiddenContainer.style.display = 'none'
document.body.append(hiddenContainer)

/** The places that want to display an element. The last one gets it. */
const places = new WeakMap<HTMLVideoElement, HTMLElement[]>()

export function addElement(name: string): HTMLVideoElement {
  const element = document.createElement('video')
  element.playsInline = true
  Object.assign(element.style, { width: '100%', height: '100%' })
  hiddenContainer.append(element)
  places.set(element, [])
  useMediaElements.setState({ [name]: element })
  return element
}

export function removeElement(name: string): void {
  const { [name]: element, ...others } = useMediaElements.getState()
  if (!element) return
  useMediaElements.setState(others, true)
  pauseElement(element)
  element.srcObject = null
  element.removeAttribute('src')
  element.load() // Frees the downloaded data.
  element.remove()
}

/** Displays an element in a place, and returns the function to remove it. */
export function showElement(element: HTMLVideoElement, place: HTMLElement): () => void {
  const shown = places.get(element) ?? []
  shown.push(place)
  place.append(element)
  return () => {
    shown.splice(shown.indexOf(place), 1)
    if (element.isConnected) (shown.at(-1) ?? hiddenContainer).append(element)
  }
}

const blocked = new Set<HTMLVideoElement>()
const useBlockedSound = create<{ isWaiting: boolean }>()(() => ({ isWaiting: false }))
const updateBlocked = () => useBlockedSound.setState({ isWaiting: blocked.size > 0 })

export const useWaitsForTap = () => useBlockedSound(({ isWaiting }) => isWaiting)

/** Browsers block sound until the first tap, which starts all paused elements. */
export async function playElement(element: HTMLVideoElement): Promise<void> {
  try {
    await element.play()
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') blocked.add(element)
    updateBlocked()
  }
}

export function pauseElement(element: HTMLVideoElement): void {
  blocked.delete(element)
  updateBlocked()
  element.pause()
}

document.addEventListener('pointerup', () => {
  for (const element of blocked) if (element.isConnected) void playElement(element)
  blocked.clear()
  updateBlocked()
})
