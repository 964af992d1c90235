type Handler = () => void

let handler: Handler | null = null

/** The open onboarding sheet decides what a request to close it means. */
export function setOnboardingCloseHandler(next: Handler | null) {
  handler = next
}

export function requestOnboardingClose(fallback: Handler) {
  const close = handler ?? fallback
  close()
}
