#import <WebKit/WebKit.h>
#import <objc/runtime.h>

// Adds the site's name to the dialogs of web pages. Without it, a site could pretend to be the app and ask
// for the recovery code. Android does this by itself.
@interface PageDialogs : NSObject
@end

@implementation PageDialogs

static NSString *named(NSString *text, WKFrameInfo *frame) {
  // Sandboxed pages have no origin.
  NSString *host = frame.securityOrigin.host;
  NSString *site = host.length ? host : frame.request.URL.host;
  return [NSString stringWithFormat:@"🌐 %@\n\n%@", site, text];
}

static Method dialog(SEL name) {
  return class_getInstanceMethod(NSClassFromString(@"RNCWebViewImpl"), name);
}

static void nameSite(SEL name) {
  void (*show)(id, SEL, id, NSString *, WKFrameInfo *, id) =
    (void *)method_getImplementation(dialog(name));
  method_setImplementation(dialog(name), imp_implementationWithBlock(
    ^(id view, id page, NSString *text, WKFrameInfo *frame, id answer) {
      show(view, name, page, named(text, frame), frame, answer);
    }));
}

static void nameSiteWithField(SEL name) {
  void (*show)(id, SEL, id, NSString *, NSString *, WKFrameInfo *, id) =
    (void *)method_getImplementation(dialog(name));
  method_setImplementation(dialog(name), imp_implementationWithBlock(
    ^(id view, id page, NSString *text, NSString *typed, WKFrameInfo *frame, id answer) {
      show(view, name, page, named(text, frame), typed, frame, answer);
    }));
}

+ (void)load {
  nameSite(@selector(webView:runJavaScriptAlertPanelWithMessage:initiatedByFrame:completionHandler:));
  nameSite(@selector(webView:runJavaScriptConfirmPanelWithMessage:initiatedByFrame:completionHandler:));
  nameSiteWithField(@selector(webView:runJavaScriptTextInputPanelWithPrompt:defaultText:initiatedByFrame:completionHandler:));
}

@end
