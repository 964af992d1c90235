import { useEffect, useState } from 'react'
import { useT } from '../i18n/i18n'
import { useOpenPrompt } from './openPrompt'
import { Text } from './Text'
import { color } from './theme'

const TIMEOUT_MS = 8000

/** Asks for patience if an action takes long, so that the user neither taps again nor closes the app. */
export function SlowNote() {
  const t = useT()
  const [isSlow, setIsSlow] = useState(false)
  const isAsking = useOpenPrompt((state) => state.isAsking)
  useEffect(() => {
    setIsSlow(false)
    if (isAsking) return
    const timer = setTimeout(() => setIsSlow(true), TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [isAsking])
  if (!isSlow) return null
  return (
    <Text
      accessibilityLiveRegion="polite"
      style={{ marginVertical: 8, fontSize: 13, textAlign: 'center', color: color.muted }}
    >
      {t('请稍候,不用再点')}
    </Text>
  )
}
