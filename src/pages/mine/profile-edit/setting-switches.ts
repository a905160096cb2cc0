/*
 * Describes the switches of each settings page and where their values live. Most belong to the
 * server's settings, while two are kept on the device, and both kinds stand in the same lists.
 * Whoever handles a change therefore has to ask which kind it is before saving. Pages are looked
 * up by name, with a fallback for names that have no switches.
 */
import { isKeyOf } from '@/core/json'
import type { SettingName } from '@/core/protocol/settings'
import { expiryRemindEnabled, isCopperPendantShown, setCopperPendantShown, setExpiryRemind } from '@/utils/kept/device-switches'
import type { SettingsPart } from '@/utils/page-links'

/**
 * A name added here also needs an entry in the table of device switches and in the function that
 * reads them; their types demand it.
 */
type DeviceSwitch = 'vip_expiry_remind' | 'copper_pendant'
/**
 * Everything a row can stand for, whether it is sent to the server or not.
 */
export type SwitchName = SettingName | DeviceSwitch

export interface SettingSwitch {
  name: string
  type: SwitchName
  /** Stands under the name; in both states when there is no `label2`. */
  label?: string
  /** While the switch is off. */
  label2?: string
  /** A choice in place of a switch. */
  isRadio?: true
}

/**
 * Shared by the push switches for courses and system messages, shown while they are off.
 */
const missed = '你可能错过重要通知，点击开启消息通知'

/**
 * The "info" page has no switches, so neither table below has an entry for it.
 */
type SwitchPart = Exclude<SettingsPart, 'info'>

/** In order. */
const switches: Readonly<Record<SwitchPart, readonly SettingSwitch[]>> = {
  privacy: [
    { name: '在线隐身', type: 'yinshen', label: '隐身后对外显示状态为离线' },
    { name: '仅接受粉丝私信', type: 'fan_chat', label: '打开后将只接受粉丝的私信' },
    { name: '公开显示在学课程', type: 'show_lesson' },
    { name: '公开显示最近对局', type: 'show_chess' },
  ],
  chess: [
    { name: '游戏音效', type: 'sound' },
    { name: '接收对方消息', type: 'message' },
    { name: '棋力测评屏蔽AI', type: 'ai' },
    {
      name: '显示铜钱挂件',
      type: 'copper_pendant',
      label: '对局中显示铜钱落袋挂件（可拖动，长按可隐藏）',
      label2: '已隐藏（仅本机）；铜钱照常计入',
    },
  ],
  lesson: [
    { name: '仅WiFi观看', type: 'wifi_play' },
    { name: '仅WiFi下载', type: 'wifi_download' },
    { name: '播放结束后', type: 'play_over', isRadio: true },
  ],
  push: [
    { name: '课程通知', type: 'lesson_notice', label: '有新课或课程更新时提醒我', label2: missed },
    { name: '系统通知', type: 'system_notice', label: '有系统通知消息时提醒我', label2: missed },
    {
      name: '会员到期提醒',
      type: 'vip_expiry_remind',
      label: '会员临期或到期时在应用内提醒我',
      label2: '关闭后不再弹出会员到期提醒（仅本机）',
    },
  ],
}

/**
 * Keyed like the switches, so a new part can't be added to one table and forgotten in the other.
 */
const titles: Readonly<Record<SwitchPart, string>> = {
  privacy: '隐私设置',
  lesson: '播放设置',
  chess: '对弈设置',
  push: '推送通知设置',
}

/** By the value of "play_over". */
export const playEndOptions = ['自动播放下一节视频', '循环播放本章节', '什么都不做'] as const

/**
 * A page without switches, such as "info", gives an empty list rather than an error.
 */
export function switchesOf(page: string): readonly SettingSwitch[] {
  return isKeyOf(switches, page) ? switches[page] : []
}

/**
 * Pages outside the table, "info" among them, get the title for editing the profile.
 */
export function settingPageTitle(page: string): string {
  return isKeyOf(titles, page) ? titles[page] : '编辑资料'
}

/**
 * Looks the name up in the table below, so that table alone decides what stays on the device. The
 * table is read only when this is called, by which time the module has set it up.
 */
export function isDeviceSwitch(name: SwitchName): name is DeviceSwitch {
  return name in deviceOnlySwitches
}

/** Kept on this device and never sent. */
export const deviceOnlySwitches: Readonly<Record<DeviceSwitch, { read(): boolean; write(on: boolean): void }>> = {
  vip_expiry_remind: { read: expiryRemindEnabled, write: setExpiryRemind },
  copper_pendant: { read: isCopperPendantShown, write: setCopperPendantShown },
}

/**
 * Turns true and false into 1 and 0, so these values can stand beside the server's settings, which
 * are numbers. Each call reads the device afresh.
 */
export function readDeviceSwitches(): Record<DeviceSwitch, number> {
  return { vip_expiry_remind: Number(expiryRemindEnabled()), copper_pendant: Number(isCopperPendantShown()) }
}
