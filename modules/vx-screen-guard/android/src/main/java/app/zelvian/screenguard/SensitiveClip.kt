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

/** Takes a copied secret off the clipboard. The alarm does it when the app has been left or ended. */
class SensitiveClip : BroadcastReceiver() {
  override fun onReceive(context: Context, intent: Intent) = clear(context)

  companion object {
    private val timer = Handler(Looper.getMainLooper())

    fun copy(context: Context, text: String, seconds: Int) {
      val clip = ClipData.newPlainText(LABEL, text)
      // Android 13 and later keep such a text out of the preview on the screen.
      clip.description.extras =
        PersistableBundle().apply { putBoolean("android.content.extra.IS_SENSITIVE", true) }
      clipboard(context).setPrimaryClip(clip)

      val delay = seconds * 1000L
      // The alarm may ring a little late, this one does not.
      timer.removeCallbacksAndMessages(null)
      timer.postDelayed({ clear(context) }, delay)
      alarms(context).set(AlarmManager.ELAPSED_REALTIME_WAKEUP, SystemClock.elapsedRealtime() + delay, clearing(context))
    }

    private fun clear(context: Context) {
      alarms(context).cancel(clearing(context))
      val clipboard = clipboard(context)
      // In front the app sees whether something else was copied since; behind another app it sees
      // nothing and clears anyway.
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
