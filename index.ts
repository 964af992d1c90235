import '@expo/metro-runtime'
import { registerRootComponent } from 'expo'
import { AppNative } from './src/app/AppNative'

registerRootComponent(AppNative)
