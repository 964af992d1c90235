package app.zelvian.screenguard

import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class ScreenGuardModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("vx-screen-guard")

    Function("copySensitive") { text: String, seconds: Int ->
      val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
      SensitiveClip.copy(context.applicationContext, text, seconds)
      true
    }
  }
}
