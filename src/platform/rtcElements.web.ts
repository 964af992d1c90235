import { create } from 'zustand'

/**
 * One media element for each player ("player-1") and each member who is heard or seen ("uid-7").
 * Elements play only while they are in the document, so those without a visible place are in a hidden
 * container.
 */
export const useMediaElements = create<Record<string, HTMLVideoElement>>()(() => ({}))

const waitingRoom = document.createElement('div')
waitingRoom.style.display = 'none'
document.body.append(waitingRoom)

/** The places that want to display an element. The last one gets it. */
const places = new WeakMap<HTMLVideoElement, HTMLElement[]>()

export function addElement(name: string): HTMLVideoElement {
  const element = document.createElement('video')
  element.playsInline = true
  Object.assign(element.style, { width: '100%', height: '100%' })
  waitingRoom.append(element)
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
    if (element.isConnected) (shown.at(-1) ?? waitingRoom).append(element)
  }
}

const silenced = new Set<HTMLVideoElement>()
const useSilence = create<{ isWaiting: boolean }>()(() => ({ isWaiting: false }))
const tellSilence = () => useSilence.setState({ isWaiting: silenced.size > 0 })

export const useWaitsForTap = () => useSilence(({ isWaiting }) => isWaiting)

/** Browsers block sound until the first tap, which starts all paused elements. */
export async function playElement(element: HTMLVideoElement): Promise<void> {
  try {
    await element.play()
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') silenced.add(element)
    tellSilence()
  }
}

export function pauseElement(element: HTMLVideoElement): void {
  silenced.delete(element)
  tellSilence()
  element.pause()
}

document.addEventListener('pointerup', () => {
  for (const element of silenced) if (element.isConnected) void playElement(element)
  silenced.clear()
  tellSilence()
})
