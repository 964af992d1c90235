package app.zelvian.android

import android.net.Uri
import android.provider.OpenableColumns
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** What the toolkit does not tell, or does not do, on Android. */
class AndroidModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("vx-android")
    Events("pageAsks")

    OnCreate {
      PageQuestions.listener = { sendEvent("pageAsks", it) }
    }
    OnDestroy {
      PageQuestions.listener = null
    }

    Function("takeLink") { LaunchLink.take() }

    // Most addresses of shared documents hold a number in place of the name. Not every app tells it.
    Function("nameOf") { address: String ->
      val columns = arrayOf(OpenableColumns.DISPLAY_NAME)
      runCatching {
        appContext.reactContext?.contentResolver?.query(Uri.parse(address), columns, null, null, null)?.use {
          if (it.moveToFirst()) it.getString(0) else null
        }
      }.getOrNull()
    }

    AsyncFunction("answerPage") { question: Int, allowed: Boolean ->
      PageQuestions.answer(question, allowed)
    }.runOnQueue(Queues.MAIN)
  }
}
