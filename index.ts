import '@expo/metro-runtime'
import { registerRootComponent } from 'expo'
import { AppNative } from './src/app/AppNative'
import { GalleryPage, wantsGallery } from './src/app/GalleryPage'

registerRootComponent(wantsGallery ? GalleryPage : AppNative)
