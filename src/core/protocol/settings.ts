/** The switches of an account. */

export type SettingName =
  | 'yinshen' | 'fan_chat' | 'show_lesson' | 'show_chess' | 'sound' | 'message'
  | 'ai' | 'wifi_play' | 'wifi_download' | 'play_over' | 'lesson_notice' | 'system_notice'

/** Switches are 1 or 0. */
export type SelfSettings = Record<SettingName, number>
