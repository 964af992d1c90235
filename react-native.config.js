/** On Android, the web view in modules/vx-android replaces the one of react-native-webview. */
export default {
  dependencies: {
    'react-native-webview': {
      platforms: {
        android: {
          packageImportPath: 'import app.zelvian.android.PermissionWebViewPackage;',
          packageInstance: 'new PermissionWebViewPackage()',
        },
      },
    },
  },
}
