import '@expo/metro-runtime'
import './src/app/headStart'
import './src/platform/fonts' // both before all that takes long
import { AppNative } from './src/app/AppNative'
import { GalleryPage, wantsGallery } from './src/app/GalleryPage'
import { startUp } from './src/app/startUp'
import { drawApp } from './src/platform/drawApp'
import { fontsSettled } from './src/platform/fonts'

if (wantsGallery) drawApp(GalleryPage, () => fontsSettled)
else drawApp(AppNative, startUp)
