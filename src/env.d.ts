/// <reference types="vite/client" />

/** True in development and test builds: the kit then lets a test play the phone. */
declare const __TEST_HOOKS__: boolean

// What some browsers have and the language's own library doesn't list.

interface ScreenOrientation {
  lock?(side: 'landscape-primary' | 'portrait-primary'): Promise<void>
}

interface Navigator {
  readonly connection?: EventTarget & { readonly type?: string; readonly effectiveType?: string }
}
