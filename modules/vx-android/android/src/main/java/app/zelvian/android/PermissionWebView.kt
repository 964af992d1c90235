package app.zelvian.android

import android.graphics.Bitmap
import android.net.Uri
import android.os.Message
import android.webkit.ConsoleMessage
import android.webkit.GeolocationPermissions
import android.webkit.PermissionRequest
import android.webkit.ValueCallback
import android.webkit.WebChromeClient
import android.webkit.WebResourceRequest
import android.webkit.WebView
import com.facebook.react.bridge.ReactApplicationContext
import com.facebook.react.bridge.WritableMap
import com.facebook.react.uimanager.ThemedReactContext
import com.facebook.react.uimanager.ViewManager
import com.reactnativecommunity.webview.RNCWebView
import com.reactnativecommunity.webview.RNCWebViewClient
import com.reactnativecommunity.webview.RNCWebViewManager
import com.reactnativecommunity.webview.RNCWebViewManagerImpl
import com.reactnativecommunity.webview.RNCWebViewPackage
import com.reactnativecommunity.webview.RNCWebViewWrapper

/**
 * Replaces the web view of react-native-webview, see react-native.config.js. The original one gives every
 * page access to the camera and microphone once the app has it. This one asks the user first.
 */
class PermissionWebViewPackage : RNCWebViewPackage() {
  override fun createViewManagers(reactContext: ReactApplicationContext): List<ViewManager<*, *>> =
    listOf(PermissionWebViewManager())
}

class PermissionWebViewManager : RNCWebViewManager() {
  override fun createViewInstance(context: ThemedReactContext): RNCWebViewWrapper =
    RNCWebViewManagerImpl(true).createViewInstance(context, PermissionWebView(context))

  override fun addEventEmitters(context: ThemedReactContext, view: RNCWebViewWrapper) =
    view.webView.setWebViewClient(MainFrameClient())
}

/** Also reports whether a URL is for the main frame, as on iOS, because the app only checks those. */
private class MainFrameClient : RNCWebViewClient() {
  private var isTopFrame = true

  override fun shouldOverrideUrlLoading(view: WebView, request: WebResourceRequest): Boolean {
    isTopFrame = request.isForMainFrame
    return super.shouldOverrideUrlLoading(view, request)
  }

  override fun createWebViewEvent(view: WebView, url: String?): WritableMap =
    super.createWebViewEvent(view, url).apply { putBoolean("isTopFrame", isTopFrame) }
}

private class PermissionWebView(context: ThemedReactContext) : RNCWebView(context) {
  private var originalClient: WebChromeClient? = null

  override fun setWebChromeClient(client: WebChromeClient?) {
    originalClient = client
    super.setWebChromeClient(client) // Initialises the original client.
    if (client != null) super.setWebChromeClient(PermissionChromeClient(client))
  }

  override fun getWebChromeClient(): WebChromeClient? = originalClient
}

/** Asks the user before it forwards a permission request. Forwards everything else unchanged. */
private class PermissionChromeClient(private val originalClient: WebChromeClient) : WebChromeClient() {
  override fun onPermissionRequest(request: PermissionRequest) =
    PagePermissions.ask(request) { originalClient.onPermissionRequest(request) }

  override fun onPermissionRequestCanceled(request: PermissionRequest) = PagePermissions.drop(request)

  override fun onCreateWindow(view: WebView, isDialog: Boolean, isUserGesture: Boolean, result: Message) =
    originalClient.onCreateWindow(view, isDialog, isUserGesture, result)

  override fun onConsoleMessage(message: ConsoleMessage) = originalClient.onConsoleMessage(message)

  override fun onProgressChanged(view: WebView, progress: Int) = originalClient.onProgressChanged(view, progress)

  override fun onGeolocationPermissionsShowPrompt(
    origin: String,
    callback: GeolocationPermissions.Callback,
  ) = originalClient.onGeolocationPermissionsShowPrompt(origin, callback)

  override fun onShowFileChooser(
    view: WebView,
    callback: ValueCallback<Array<Uri>>,
    params: FileChooserParams,
  ) = originalClient.onShowFileChooser(view, callback, params)

  override fun getDefaultVideoPoster(): Bitmap? = originalClient.defaultVideoPoster
}
