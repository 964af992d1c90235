package app.zelvian.android

import android.app.Activity
import android.app.Application
import android.content.Context
import android.content.Intent
import android.os.Build
import android.os.Bundle
import android.provider.Settings
import com.facebook.react.ReactActivity
import expo.modules.core.interfaces.ApplicationLifecycleListener
import expo.modules.core.interfaces.Package
import expo.modules.core.interfaces.ReactActivityLifecycleListener

/** The link that opened the app, or that arrived before the JavaScript was ready. */
object LaunchLink {
  @Volatile private var link: String? = null

  /** Returns the link only once. */
  fun take(): String? = link.also { link = null }

  fun keep(intent: Intent) {
    link = intent.dataString.takeIf { intent.action == Intent.ACTION_VIEW }
  }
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
          LaunchLink.keep(intent)
          return false
        }
      },
    )
}

private object Beginnings : Application.ActivityLifecycleCallbacks {
  /** Runs before `onCreate`, because React Native's activity discards the saved state. */
  override fun onActivityPreCreated(activity: Activity, savedState: Bundle?) {
    if (activity is ReactActivity) began(activity, savedState != null)
  }

  override fun onActivityCreated(activity: Activity, savedState: Bundle?) {
    if (activity !is ReactActivity) return
    // Before Android 10, this is the first callback.
    if (Build.VERSION.SDK_INT < Build.VERSION_CODES.Q) began(activity, isSameTask(activity))
    hideAmongRecentApps(activity)
  }

  override fun onActivityStarted(activity: Activity) = Unit

  override fun onActivityResumed(activity: Activity) = Unit

  override fun onActivityPaused(activity: Activity) = Unit

  override fun onActivityStopped(activity: Activity) = Unit

  override fun onActivitySaveInstanceState(activity: Activity, state: Bundle) = Unit

  override fun onActivityDestroyed(activity: Activity) = Unit
}

/**
 * When Android restores an app that it ended in the background, it repeats the original intent. Removes
 * links, shared content and notifications from it, because the user has not tapped them again.
 */
private fun began(activity: Activity, wasThere: Boolean) {
  val isFromHistory = activity.intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
  if (wasThere || isFromHistory) activity.intent = Intent(Intent.ACTION_MAIN)
  LaunchLink.keep(activity.intent)
}

/** Whether the app had the same task before. Task IDs start again when the phone restarts. */
private fun isSameTask(activity: Activity): Boolean {
  val starts = Settings.Global.getInt(activity.contentResolver, Settings.Global.BOOT_COUNT, 0)
  val task = "$starts ${activity.taskId}"
  val kept = activity.getSharedPreferences("vx-android", Context.MODE_PRIVATE)
  val last = kept.getString("task", null)
  kept.edit().putString("task", task).apply()
  return task == last
}

/** Hides the app in the list of recent apps. The system takes that screenshot before our privacy cover appears. */
private fun hideAmongRecentApps(activity: Activity) {
  if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.TIRAMISU) {
    activity.setRecentsScreenshotEnabled(false)
  } else {
    // Older versions have this function under a hidden name, which may be missing on some phones.
    runCatching {
      Activity::class.java.getMethod("setDisablePreviewScreenshots", Boolean::class.java).invoke(activity, true)
    }
  }
}
