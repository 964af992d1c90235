package app.zelvian.android

import android.app.Activity
import android.app.Application
import android.content.Context
import android.content.Intent
import android.os.Build
import android.os.Bundle
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import expo.modules.core.interfaces.ReactActivityLifecycleListener

/**
 * How the app was opened. The system brings an app back that it had ended, with all that had once
 * started it: only a new tap is meant.
 */
object Launch {
  var isBroughtBack = false
    private set
  private var link: String? = null

  /** The link of a new tap, once. */
  fun takeLink(): String? = link.also { link = null }

  fun began(intent: Intent, hadState: Boolean) {
    isBroughtBack = hadState || intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
    link = if (isBroughtBack) null else linkOf(intent)
  }

  /** A tap while the app is there, or is being brought back: its scripts may not listen yet. */
  fun wentOn(intent: Intent) {
    isBroughtBack = false
    link = linkOf(intent)
  }

  private fun linkOf(intent: Intent) = intent.dataString.takeIf { intent.action == Intent.ACTION_VIEW }
}

class LaunchPackage : Package {
  override fun createApplicationLifecycleListeners(context: Context): List<ApplicationLifecycleListener> =
    listOf(
      object : ApplicationLifecycleListener {
        override fun onCreate(application: Application) =
          application.registerActivityLifecycleCallbacks(Beginnings)
      },
    )

  override fun createReactActivityLifecycleListeners(activityContext: Context): List<ReactActivityLifecycleListener> =
    listOf(
      object : ReactActivityLifecycleListener {
        override fun onNewIntent(intent: Intent): Boolean {
          Launch.wentOn(intent)
          return false
        }
      },
    )
}

private object Beginnings : Application.ActivityLifecycleCallbacks {
  /** The toolkit's activity drops the saved state, so that later nobody knows of it. */
  override fun onActivityPreCreated(activity: Activity, savedState: Bundle?) =
    Launch.began(activity.intent, savedState != null)

  override fun onActivityCreated(activity: Activity, savedState: Bundle?) {
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.Q) Launch.began(activity.intent, savedState != null)
  }

  override fun onActivityStarted(activity: Activity) = Unit

  override fun onActivityResumed(activity: Activity) = Unit

  override fun onActivityPaused(activity: Activity) = Unit

  override fun onActivityStopped(activity: Activity) = Unit

  override fun onActivitySaveInstanceState(activity: Activity, state: Bundle) = Unit

  override fun onActivityDestroyed(activity: Activity) = Unit
}
