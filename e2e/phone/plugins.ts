/*
 * Builds the list of plugins and their methods for the page by searching the Java and Kotlin
 * sources of the installed Capacitor packages with regular expressions. The list therefore follows
 * the installed packages and needs no care by hand.
 */
import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'

const packages = path.resolve(import.meta.dirname, '../../node_modules')

export interface PluginHeader {
  name: string
  methods: { name: string; rtype?: 'promise' | 'callback' }[]
}

const methods = /@PluginMethod(?:\(\s*(?:returnType = PluginMethod\.RETURN_(\w+))?\s*\))?(?:\s*@\w+(?:\([^)]*\))?)*\s*(?:public void|(?:override )?fun) (\w+)\(/g

function methodsOf(source: string): PluginHeader['methods'] {
  // Without a returnType a method counts as PROMISE; for NONE, rtype is left out.
  return Array.from(source.matchAll(methods), ([, returns = 'PROMISE', name = '']) => ({
    name,
    ...(returns !== 'NONE' && { rtype: returns === 'CALLBACK' ? 'callback' : 'promise' }),
  }))
}

/** What a phone tells the page about its plugins, read from what the Android project is compiled with. */
export function readPlugins(): PluginHeader[] {
  const shared = methodsOf(readFileSync(path.join(packages, '@capacitor/android/capacitor/src/main/java/com/getcapacitor/Plugin.java'), 'utf8'))
  return ['@capacitor', '@capacitor-community'].flatMap((scope) =>
    readdirSync(path.join(packages, scope)).flatMap((name) => {
      const folder = path.join(packages, scope, name, 'android/src/main')
      // The android package is the shell itself; its Plugin.java was read above, and those methods
      // go to each plugin.
      const sources = name === 'android' ? [] : sourcesBelow(folder).map((file) => readFileSync(file, 'utf8'))
      return sources.flatMap((source) => {
        const plugin = /@CapacitorPlugin\(\s*name = "(\w+)"/.exec(source)?.[1]
        return plugin ? { name: plugin, methods: [...shared, ...methodsOf(source)] } : []
      })
    }))
}

function sourcesBelow(folder: string): string[] {
  try {
    return readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => /\.(java|kt)$/.test(name)).map((name) => path.join(folder, name))
  } catch {
    // A package without Android sources simply adds no plugin.
    return []
  }
}
