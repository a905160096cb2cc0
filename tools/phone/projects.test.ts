/*
 * Holds the phone projects in the repository to the installed Capacitor packages. One test syncs a
 * copy of them in a temporary folder and expects each file to stay as it was; the other gathers
 * the permissions named in the Android manifests and compares them with a fixed list.
 */
import { execFileSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'

const root = path.resolve(import.meta.dirname, '../..')
const packages = path.join(root, 'node_modules')
/** What the command and the compilers write into the projects. */
const generated = /^(android\/(\.gradle|build|app\/build|capacitor-cordova-android-plugins|app\/src\/main\/(assets|res\/xml\/config\.xml))|ios\/(capacitor-cordova-ios-plugins|App\/(build|Pods|output|App\/(public|config\.xml|capacitor\.config\.json))))/

function filesBelow(folder: string, kind: RegExp): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => kind.test(name)).map((name) => path.join(folder, name))
}

it('are what the installed packages make of them', () => {
  const copy = mkdtempSync(path.join(tmpdir(), 'phone-'))
  try {
    for (const name of ['android', 'ios']) {
      // The pattern begins at `android/` or `ios/`, so paths are taken relative to the root. A
      // folder that is filtered out is not entered either.
      cpSync(path.join(root, name), path.join(copy, name), { recursive: true, filter: (file) => !generated.test(path.relative(root, file)) })
    }
    for (const name of ['package.json', 'capacitor.config.ts']) cpSync(path.join(root, name), path.join(copy, name))
    for (const name of ['@capacitor', '@capacitor-community']) cpSync(path.join(packages, name), path.join(copy, 'node_modules', name), { recursive: true })
    symlinkSync(path.join(packages, 'typescript'), path.join(copy, 'node_modules/typescript'))
    mkdirSync(path.join(copy, 'dist-phone'))
    // Capacitor refuses to sync a web folder without an `index.html`; what the page says plays no
    // part in the comparison.
    writeFileSync(path.join(copy, 'dist-phone/index.html'), '')
    // Listed once, before the sync: files that it adds are not compared, while one that it deletes
    // makes the second reading throw.
    const files = ['android', 'ios'].flatMap((name) => filesBelow(path.join(copy, name), /./)).filter((file) => statSync(file).isFile())
    // As latin1 each byte is one character, so images and other binary files compare exactly.
    // UTF-8 would turn different invalid bytes into the same replacement character.
    const contents = () => Object.fromEntries(files.map((file) => [path.relative(copy, file), readFileSync(file, 'latin1')]))
    const before = contents()
    // Without the tools of a Mac, which would go on and install what it needs there.
    execFileSync(process.execPath, [path.join(packages, '@capacitor/cli/bin/capacitor'), 'sync'], { cwd: copy, env: { CI: '1', PATH: '' } })
    expect(contents()).toEqual(before)
  } finally {
    rmSync(copy, { recursive: true, force: true })
  }
})

it('ask an Android user for nothing', () => {
  const manifests = [
    path.join(root, 'android/app/src/main/AndroidManifest.xml'),
    ...['@capacitor', '@capacitor-community'].flatMap((scope) => filesBelow(path.join(packages, scope), /src\/main\/AndroidManifest\.xml$/)),
  ]
  // `android:name="android.permission.VIBRATE"` gives `VIBRATE`. Several packages may name the
  // same one, hence the set below.
  const permissions = manifests.flatMap((file) => Array.from(readFileSync(file, 'utf8').matchAll(/permission\.(\w+)"/g), ([, name]) => name))
  // A package that brings another permission along fails here, and so does one that no longer
  // needs what is listed.
  expect([...new Set(permissions)].sort()).toEqual(['ACCESS_NETWORK_STATE', 'INTERNET', 'REQUEST_INSTALL_PACKAGES', 'VIBRATE'])
})
