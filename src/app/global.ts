/*
 * Registers a handful of components and `$` helpers on whichever app is passed in, and declares
 * them to TypeScript under the same names. The declared types are taken from the two objects, so
 * an entry added to either is registered and typed together.
 */
import type { App } from 'vue'
import LessonNavbar from '@/components/bars/LessonNavbar.vue'
import VelkNavbar from '@/components/bars/VelkNavbar.vue'
import VelkSection from '@/components/bars/VelkSection.vue'
import VelkTabNavbar from '@/components/bars/VelkTabNavbar.vue'
import ListFooter from '@/components/lists/ListFooter.vue'
import { featureFlags } from '@/utils/feature-flags'
import { avatarOrFallback, liveImageUrl, liveImageUrls, rememberFailedImage } from '@/utils/pictures/failed-images'

/** Views that any screen may use by name. */
const components = { LessonNavbar, VelkNavbar, VelkSection, VelkTabNavbar, ListFooter }

/**
 * Avatars and pictures share the `Live` and `Err` helpers, so a change to one of those functions
 * reaches both.
 */
const properties = {
  $avatar: avatarOrFallback,
  $avatarLive: liveImageUrl,
  $avatarErr: rememberFailedImage,
  $imgs: liveImageUrls,
  $imgLive: liveImageUrl,
  $imgErr: rememberFailedImage,
  $feat: featureFlags,
}

export function installGlobals(app: App): void {
  for (const [name, component] of Object.entries(components)) app.component(name, component)
  Object.assign(app.config.globalProperties, properties)
}

type Components = typeof components
type Properties = typeof properties

declare module 'vue' {
  interface GlobalComponents extends Components {}
  interface ComponentCustomProperties extends Properties {}
}
