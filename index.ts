import '@expo/metro-runtime'
import './src/app/headStart' // before all that takes long
import { registerRootComponent } from 'expo'
import { AppNative } from './src/app/AppNative'
import { GalleryPage, wantsGallery } from './src/app/GalleryPage'

registerRootComponent(wantsGallery ? GalleryPage : AppNative)
