type Handler = () => void

let handler: Handler | null = null

/** Lets the open onboarding sheet intercept requests to close it. */
export function setOnboardingCloseHandler(next: Handler | null) {
  handler = next
}

export function requestOnboardingClose(fallback: Handler) {
  const close = handler ?? fallback
  close()
}
