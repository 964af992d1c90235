package app.zelvian.android

import android.net.Uri
import android.provider.OpenableColumns
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** Android features that React Native and Expo don't offer. */
class AndroidModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("vx-android")
    Events("pageAsks")

    OnCreate {
      PagePermissions.listener = { sendEvent("pageAsks", it) }
    }
    OnDestroy {
      PagePermissions.listener = null
    }

    Function("takeLink") { LaunchLink.take() }

    // Most URIs of shared documents contain an ID instead of the file name. Some apps don't provide a name.
    Function("nameOf") { address: String ->
      val columns = arrayOf(OpenableColumns.DISPLAY_NAME)
      runCatching {
        appContext.reactContext?.contentResolver?.query(Uri.parse(address), columns, null, null, null)?.use {
          if (it.moveToFirst()) it.getString(0) else null
        }
      }.getOrNull()
    }

    AsyncFunction("answerPage") { question: Int, allowed: Boolean ->
      PagePermissions.answer(question, allowed)
    }.runOnQueue(Queues.MAIN)
  }
}
