import '@expo/metro-runtime'
import './src/app/headStart'
import './src/platform/fonts' // both before all that takes long
import { AppNative } from './src/app/AppNative'
import { startUp } from './src/app/startUp'
import { drawApp } from './src/platform/drawApp'

drawApp(AppNative, startUp)
