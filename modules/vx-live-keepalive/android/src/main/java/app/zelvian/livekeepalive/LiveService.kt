package app.zelvian.livekeepalive

import android.Manifest
import android.app.PendingIntent
import android.content.Intent
import android.content.pm.PackageManager
import android.content.pm.ServiceInfo
import androidx.core.app.NotificationChannelCompat
import androidx.core.app.NotificationCompat
import androidx.core.app.NotificationManagerCompat
import androidx.core.app.ServiceCompat
import androidx.core.content.ContextCompat
import com.facebook.react.HeadlessJsTaskService
import com.facebook.react.bridge.Arguments
import com.facebook.react.jstasks.HeadlessJsTaskConfig

private const val CHANNEL = "live-room"
private const val NOTICE = 1

/**
 * A foreground service with a notification, which keeps the sound of a live room while the app is in the
 * background. It also runs a headless JavaScript task: without one, Android stops the timers of the app,
 * and the room loses its connection.
 */
class LiveService : HeadlessJsTaskService() {
  private var hasTask = false

  override fun onStartCommand(intent: Intent?, flags: Int, startId: Int): Int {
    if (intent != null) showNotice(intent)
    super.onStartCommand(intent, flags, startId)
    return START_NOT_STICKY
  }

  override fun getTaskConfig(intent: Intent?): HeadlessJsTaskConfig? {
    if (hasTask) return null
    hasTask = true
    return HeadlessJsTaskConfig("vx-live-keepalive", Arguments.createMap(), 0, true)
  }

  private fun showNotice(intent: Intent) {
    val channel = NotificationChannelCompat.Builder(CHANNEL, NotificationManagerCompat.IMPORTANCE_LOW)
      .setName(intent.getStringExtra("channelName"))
      .build()
    NotificationManagerCompat.from(this).createNotificationChannel(channel)

    val backToApp = PendingIntent.getActivity(
      this,
      0,
      packageManager.getLaunchIntentForPackage(packageName) ?: Intent(),
      PendingIntent.FLAG_IMMUTABLE,
    )
    val notice = NotificationCompat.Builder(this, CHANNEL)
      .setSmallIcon(R.drawable.live_room)
      .setContentTitle(intent.getStringExtra("title"))
      .setContentText(intent.getStringExtra("text"))
      .setContentIntent(backToApp)
      .setOngoing(true)
      .build()

    val mayRecord = ContextCompat.checkSelfPermission(this, Manifest.permission.RECORD_AUDIO) ==
      PackageManager.PERMISSION_GRANTED
    val recording =
      if (intent.getBooleanExtra("mic", false) && mayRecord) ServiceInfo.FOREGROUND_SERVICE_TYPE_MICROPHONE else 0
    ServiceCompat.startForeground(
      this,
      NOTICE,
      notice,
      ServiceInfo.FOREGROUND_SERVICE_TYPE_MEDIA_PLAYBACK or recording,
    )
  }
}
