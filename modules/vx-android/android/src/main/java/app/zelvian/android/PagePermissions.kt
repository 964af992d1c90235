package app.zelvian.android

import android.webkit.PermissionRequest

/** Pending requests of pages for the camera or microphone. Use it on the main thread only. */
object PagePermissions {
  private class PendingRequest(val request: PermissionRequest, val grant: () -> Unit)

  private val pendingRequests = mutableMapOf<Int, PendingRequest>()
  private var lastId = 0

  /** Asks the user. Without it, all requests are denied. */
  var listener: ((Map<String, Any>) -> Unit)? = null

  fun ask(request: PermissionRequest, grant: () -> Unit) {
    val camera = PermissionRequest.RESOURCE_VIDEO_CAPTURE in request.resources
    val microphone = PermissionRequest.RESOURCE_AUDIO_CAPTURE in request.resources
    if (!camera && !microphone) return grant()
    val sendEvent = listener ?: return request.deny()
    lastId += 1
    pendingRequests[lastId] = PendingRequest(request, grant)
    sendEvent(
      mapOf(
        "question" to lastId,
        "origin" to request.origin.toString(),
        "camera" to camera,
        "microphone" to microphone,
      ),
    )
  }

  fun answer(question: Int, allowed: Boolean) {
    val pending = pendingRequests.remove(question) ?: return
    if (allowed) pending.grant() else pending.request.deny()
  }

  /** Called when the page has changed or cancelled its request. */
  fun drop(request: PermissionRequest) {
    pendingRequests.entries.removeAll { it.value.request == request }
  }
}
