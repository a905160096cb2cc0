/*
 * Builds the app for phones with the service address from the command line, then has Capacitor
 * bring it into the Android and iOS projects and prints how to go on there. The order matters: the
 * page for outdated apps has to be in `dist-phone` before the sync.
 */
import { copyFile } from 'node:fs/promises'
import path from 'node:path'
import { ensureInstalled } from '../setup/installed.mjs'
import { bin, root } from '../setup/run.mjs'

// npm run phone -- ADDRESS
const address = serviceAddress(process.argv[2] ?? '')
// Stops before anything is installed or built.
if (!address) {
  console.error('npm run phone -- http://192.168.1.5:8787 (the address where phones reach the service)')
  process.exit(1)
}

await ensureInstalled()
console.log(`Building the app for ${address} …`)
/**
 * Vite hands variables that begin with `VITE_` to the code it builds.
 */
const env = { VITE_SERVICE: address }
await bin('vite', ['build', '--outDir', 'dist-phone', '--logLevel', 'warn'], { quiet: true, env })
await copyFile(path.join(import.meta.dirname, 'outdated.html'), path.join(root, 'dist-phone/outdated.html'))
// Elsewhere it would report how it is used.
await bin('cap', ['sync'], { quiet: true, env: { ...env, CI: '1' } })
console.log(`
Android  cd android && ./gradlew assembleDebug
         needs JDK 21 and the Android SDK 35; makes android/app/build/outputs/apk/debug/app-debug.apk
iOS      open ios/App/App.xcworkspace
         needs a Mac with Xcode and CocoaPods: run this command there once more, then choose a team and press Run`)

/** "" for whatever is no address of a server. */
function serviceAddress(text) {
  const url = URL.canParse(text) ? new URL(text) : null
  // `origin` drops a slash at the end; an address with a further path or a query is refused, as is
  // any protocol but http and https.
  return url && /^https?:$/.test(url.protocol) && url.pathname === '/' && !url.search ? url.origin : ''
}
