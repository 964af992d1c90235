import ExpoModulesCore
import UIKit
import UniformTypeIdentifiers

public class ScreenGuardModule: Module {
  private var hiddenAlerts: [UIWindow] = []

  public func definition() -> ModuleDefinition {
    Name("vx-screen-guard")

    // The system deletes the text after this time, even if the app has ended, and does not share it with
    // the user's other devices.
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

    // React Native shows each alert in a separate window, which would be above the app lock.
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
