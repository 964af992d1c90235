/** On Android the app's own web view takes the place of the toolkit's: modules/vx-android. */
export default {
  dependencies: {
    'react-native-webview': {
      platforms: {
        android: {
          packageImportPath: 'import app.zelvian.android.AskingWebViewPackage;',
          packageInstance: 'new AskingWebViewPackage()',
        },
      },
    },
  },
}
