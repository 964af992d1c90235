import ExpoModulesCore
import UIKit
import UniformTypeIdentifiers

public class ScreenGuardModule: Module {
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
  }
}
