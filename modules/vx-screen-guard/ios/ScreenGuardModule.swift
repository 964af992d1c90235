import ExpoModulesCore
import UIKit
import UniformTypeIdentifiers

public class ScreenGuardModule: Module {
  private var hiddenAlerts: [UIWindow] = []

  public func definition() -> ModuleDefinition {
    Name("vx-screen-guard")

    // The system drops the text when its time has come, also when the app has ended, and hands it to
    // no other device.
    Function("copySensitive") { (text: String, seconds: Int) -> Bool in
      UIPasteboard.general.setItems(
        [[UTType.utf8PlainText.identifier: text]],
        options: [
          .expirationDate: Date().addingTimeInterval(TimeInterval(seconds)),
          .localOnly: true,
        ]
      )
      return true
    }

    // The toolkit gives each alert a window of its own, which would lie above the app lock.
    AsyncFunction("showAlerts") { (shown: Bool) in
      if !shown {
        self.hiddenAlerts += UIApplication.shared.connectedScenes
          .flatMap { ($0 as? UIWindowScene)?.windows ?? [] }
          .filter { !$0.isHidden && $0.windowLevel.rawValue > UIWindow.Level.alert.rawValue }
          .filter { $0.rootViewController?.presentedViewController is UIAlertController }
      }
      self.hiddenAlerts.forEach { $0.isHidden = !shown }
      if shown {
        self.hiddenAlerts = []
      }
    }.runOnQueue(.main)
  }
}
