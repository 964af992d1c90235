/*
 * Puts a web page's request for the camera or microphone to the user and sends the answer back
 * with the request's `question`. Both buttons and dismissing the alert answer it, and dismissing
 * counts as a refusal.
 */
import { fmtT, translated } from '../i18n/i18n'
import { Alert } from './alert.native'
import { androidFacts, type PageQuestion } from './androidFacts.native'

function permissionText({ camera, microphone }: PageQuestion): string {
  if (camera && microphone) return '{site} 想使用你的相机和麦克风'
  return camera ? '{site} 想使用你的相机' : '{site} 想使用你的麦克风'
}

/** Asks before a page uses the camera or microphone. Only on Android: iOS asks by itself. */
export function handlePagePermissions() {
  androidFacts?.addListener('pageAsks', (request) => {
    const answer = (isAllowed: boolean) =>
      void androidFacts?.answerPage(request.question, isAllowed)
    const site = request.origin.replace(/^https:\/\/|\/$/g, '')
    Alert.alert(
      fmtT(translated(permissionText(request)), { site }),
      undefined,
      [
        { text: translated('不允许'), style: 'cancel', onPress: () => answer(false) },
        { text: translated('允许'), onPress: () => answer(true) },
      ],
      { onDismiss: () => answer(false) },
    )
  })
}
