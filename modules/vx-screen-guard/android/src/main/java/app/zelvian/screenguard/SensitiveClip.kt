package app.zelvian.screenguard

import android.app.AlarmManager
import android.app.PendingIntent
import android.content.BroadcastReceiver
import android.content.ClipData
import android.content.ClipboardManager
import android.content.Context
import android.content.Intent
import android.os.Build
import android.os.Handler
import android.os.Looper
import android.os.PersistableBundle
import android.os.SystemClock

private const val LABEL = "Zelvian"

/** Clears a copied secret from the clipboard. The alarm works even if the app has ended. */
class SensitiveClip : BroadcastReceiver() {
  override fun onReceive(context: Context, intent: Intent) = clear(context)

  companion object {
    private val timer = Handler(Looper.getMainLooper())

    fun copy(context: Context, text: String, seconds: Int) {
      val clip = ClipData.newPlainText(LABEL, text)
      // Since Android 13, this hides the text in the clipboard preview.
      clip.description.extras =
        PersistableBundle().apply { putBoolean("android.content.extra.IS_SENSITIVE", true) }
      clipboard(context).setPrimaryClip(clip)

      val delay = seconds * 1000L
      // Alarms can be late. This timer is exact, but needs the running app.
      timer.removeCallbacksAndMessages(null)
      timer.postDelayed({ clear(context) }, delay)
      alarms(context).set(AlarmManager.ELAPSED_REALTIME_WAKEUP, SystemClock.elapsedRealtime() + delay, clearing(context))
    }

    private fun clear(context: Context) {
      alarms(context).cancel(clearing(context))
      val clipboard = clipboard(context)
      // In the foreground, keeps a text that was copied later. In the background, apps can't read the
      // clipboard, so it is always cleared.
      val seen = clipboard.primaryClipDescription
      if (seen != null && seen.label?.toString() != LABEL) return
      if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.P) clipboard.clearPrimaryClip()
      else clipboard.setPrimaryClip(ClipData.newPlainText("", ""))
    }

    private fun clearing(context: Context) = PendingIntent.getBroadcast(
      context,
      0,
      Intent(context, SensitiveClip::class.java),
      PendingIntent.FLAG_IMMUTABLE or PendingIntent.FLAG_UPDATE_CURRENT,
    )

    private fun clipboard(context: Context) = context.getSystemService(Context.CLIPBOARD_SERVICE) as ClipboardManager

    private fun alarms(context: Context) = context.getSystemService(Context.ALARM_SERVICE) as AlarmManager
  }
}
