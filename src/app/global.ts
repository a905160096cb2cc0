import { defineAsyncComponent, type App, type Component } from 'vue'
import LessonNavbar from '@/components/bars/LessonNavbar.vue'
import VelkNavbar from '@/components/bars/VelkNavbar.vue'
import VelkSection from '@/components/bars/VelkSection.vue'
import VelkTabNavbar from '@/components/bars/VelkTabNavbar.vue'
import ListFooter from '@/components/lists/ListFooter.vue'
import AppLoginSheet from '@/components/login/AppLoginSheet.vue'
import { avatarOrFallback, liveImageUrl, liveImageUrls, rememberFailedImage } from '@/utils/failed-images'
import { featureFlags } from '@/utils/feature-flags'

/** Views that any screen may use by name. */
const components = { LessonNavbar, VelkNavbar, VelkSection, VelkTabNavbar, ListFooter, AppLoginSheet }

/** Their code comes when a screen first shows them. */
const laterComponents = {
  AccountSwitchPopup: () => import('@/components/login/AccountSwitchPopup.vue'),
  LoginAgreementPopup: () => import('@/components/login/LoginAgreementPopup.vue'),
  LoginBindPopup: () => import('@/components/login/LoginBindPopup.vue'),
  LoginMainView: () => import('@/components/login/LoginMainView.vue'),
  LoginScanOverlay: () => import('@/components/login/LoginScanOverlay.vue'),
  MobileLoginPanel: () => import('@/components/login/MobileLoginPanel.vue'),
}

const properties = {
  $mpRS: (path: string) => path,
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
  for (const [name, load] of Object.entries(laterComponents)) app.component(name, defineAsyncComponent<Component>(load))
  Object.assign(app.config.globalProperties, properties)
}

type Loaded<T extends Record<string, () => Promise<{ default: unknown }>>> = { [Name in keyof T]: Awaited<ReturnType<T[Name]>>['default'] }
type Components = typeof components & Loaded<typeof laterComponents>
type Properties = typeof properties

declare module 'vue' {
  interface GlobalComponents extends Components {}
  interface ComponentCustomProperties extends Properties {}
}
