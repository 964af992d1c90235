import '@expo/metro-runtime'
import './src/app/preload'
import './src/platform/fonts' // both before all that takes long
import { AppNative } from './src/app/AppNative'
import { startUp } from './src/app/startUp'
import { renderApp } from './src/platform/renderApp'

renderApp(AppNative, startUp)
