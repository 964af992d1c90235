import '@expo/metro-runtime'
import './src/app/fonts' // first, since the app waits for them
import { registerRootComponent } from 'expo'
import { AppNative } from './src/app/AppNative'
import { GalleryPage, wantsGallery } from './src/app/GalleryPage'

registerRootComponent(wantsGallery ? GalleryPage : AppNative)
