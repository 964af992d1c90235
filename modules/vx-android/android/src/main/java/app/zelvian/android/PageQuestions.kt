package app.zelvian.android

import android.webkit.PermissionRequest

/** Pending requests of pages for the camera or microphone. Use it on the main thread only. */
object PageQuestions {
  private class Question(val request: PermissionRequest, val grant: () -> Unit)

  private val open = mutableMapOf<Int, Question>()
  private var last = 0

  /** Asks the user. Without it, all requests are denied. */
  var listener: ((Map<String, Any>) -> Unit)? = null

  fun ask(request: PermissionRequest, grant: () -> Unit) {
    val camera = PermissionRequest.RESOURCE_VIDEO_CAPTURE in request.resources
    val microphone = PermissionRequest.RESOURCE_AUDIO_CAPTURE in request.resources
    if (!camera && !microphone) return grant()
    val show = listener ?: return request.deny()
    last += 1
    open[last] = Question(request, grant)
    show(
      mapOf(
        "question" to last,
        "origin" to request.origin.toString(),
        "camera" to camera,
        "microphone" to microphone,
      ),
    )
  }

  fun answer(question: Int, allowed: Boolean) {
    val asked = open.remove(question) ?: return
    if (allowed) asked.grant() else asked.request.deny()
  }

  /** Called when the page has changed or cancelled its request. */
  fun drop(request: PermissionRequest) {
    open.entries.removeAll { it.value.request == request }
  }
}
