import { safeDecodeURIComponent } from './social-rows'

/** The text of a parameter of a page's address; "" for a missing one. */
export function safeDecodeParam(value: string | null | undefined): string {
  return safeDecodeURIComponent(value ?? '')
}
