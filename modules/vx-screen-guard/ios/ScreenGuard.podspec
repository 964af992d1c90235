Pod::Spec.new do |s|
  s.name = 'ScreenGuard'
  s.version = '1.0.0'
  s.summary = 'A clipboard that forgets secrets, a lock above alerts, and dialogs that name their site'
  s.license = 'UNLICENSED'
  s.author = 'Zelvian'
  s.homepage = 'https://example.com'
  s.source = { git: '' }
  s.platforms = { ios: '16.4' }
  s.swift_version = '5.9'
  s.static_framework = true
  s.dependency 'ExpoModulesCore'
  s.source_files = '*.{swift,m}'
  s.pod_target_xcconfig = { 'DEFINES_MODULE' => 'YES' }
end
