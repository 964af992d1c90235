import { useEffect, useRef } from 'react'
import { BackHandler } from 'react-native'
import type { UseBackCloses, UseBackGesture } from './backGesture.types'

/** On phones, the navigator and open modals get the back action by themselves. */
export const useBackGesture: UseBackGesture = () => {}

export const useBackCloses: UseBackCloses = (close) => {
  const latest = useRef(close)
  latest.current = close
  const active = close !== null

  useEffect(() => {
    if (!active) return
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      latest.current?.()
      return true
    })
    return () => subscription.remove()
  }, [active])
}
