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
class AskingWebViewPackage : RNCWebViewPackage() {
  override fun createViewManagers(reactContext: ReactApplicationContext): List<ViewManager<*, *>> =
    listOf(AskingWebViewManager())
}

class AskingWebViewManager : RNCWebViewManager() {
  override fun createViewInstance(context: ThemedReactContext): RNCWebViewWrapper =
    RNCWebViewManagerImpl(true).createViewInstance(context, AskingWebView(context))

  override fun addEventEmitters(context: ThemedReactContext, view: RNCWebViewWrapper) =
    view.webView.setWebViewClient(FrameTellingClient())
}

/** Also reports whether a URL is for the main frame, as on iOS, because the app only checks those. */
private class FrameTellingClient : RNCWebViewClient() {
  private var isTopFrame = true

  override fun shouldOverrideUrlLoading(view: WebView, request: WebResourceRequest): Boolean {
    isTopFrame = request.isForMainFrame
    return super.shouldOverrideUrlLoading(view, request)
  }

  override fun createWebViewEvent(view: WebView, url: String?): WritableMap =
    super.createWebViewEvent(view, url).apply { putBoolean("isTopFrame", isTopFrame) }
}

private class AskingWebView(context: ThemedReactContext) : RNCWebView(context) {
  private var toolkits: WebChromeClient? = null

  override fun setWebChromeClient(client: WebChromeClient?) {
    toolkits = client
    super.setWebChromeClient(client) // Initialises the original client.
    if (client != null) super.setWebChromeClient(AskingClient(client))
  }

  override fun getWebChromeClient(): WebChromeClient? = toolkits
}

/** Asks the user before it forwards a permission request. Forwards everything else unchanged. */
private class AskingClient(private val toolkits: WebChromeClient) : WebChromeClient() {
  override fun onPermissionRequest(request: PermissionRequest) =
    PageQuestions.ask(request) { toolkits.onPermissionRequest(request) }

  override fun onPermissionRequestCanceled(request: PermissionRequest) = PageQuestions.drop(request)

  override fun onCreateWindow(view: WebView, isDialog: Boolean, isUserGesture: Boolean, result: Message) =
    toolkits.onCreateWindow(view, isDialog, isUserGesture, result)

  override fun onConsoleMessage(message: ConsoleMessage) = toolkits.onConsoleMessage(message)

  override fun onProgressChanged(view: WebView, progress: Int) = toolkits.onProgressChanged(view, progress)

  override fun onGeolocationPermissionsShowPrompt(
    origin: String,
    callback: GeolocationPermissions.Callback,
  ) = toolkits.onGeolocationPermissionsShowPrompt(origin, callback)

  override fun onShowFileChooser(
    view: WebView,
    callback: ValueCallback<Array<Uri>>,
    wanted: FileChooserParams,
  ) = toolkits.onShowFileChooser(view, callback, wanted)

  override fun getDefaultVideoPoster(): Bitmap? = toolkits.defaultVideoPoster
}
