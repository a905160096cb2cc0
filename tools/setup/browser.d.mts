/**
 * Types browser.mjs for TypeScript callers; null means that no browser was found.
 */
export function findChromium(): string | null
export function ensureBrowser(): Promise<void>
