package app.zelvian.livekeepalive

import android.content.Intent
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class LiveKeepAliveModule : Module() {
  private val context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  override fun definition() = ModuleDefinition {
    Name("vx-live-keepalive")

    // Works only in the foreground. A second call changes the notification.
    Function("start") { title: String, text: String, channelName: String, mic: Boolean ->
      val notice = Intent(context, LiveService::class.java)
        .putExtra("title", title)
        .putExtra("text", text)
        .putExtra("channelName", channelName)
        .putExtra("mic", mic)
      context.startService(notice) != null
    }

    Function("stop") {
      context.stopService(Intent(context, LiveService::class.java))
    }
  }
}
