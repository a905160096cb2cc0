/** Switches whole areas of the app; pages ask before they show an entry. */
export const featureFlags = {
  play: true,
  practice: true,
  analyse: true,
  manual: true,
  association: true,
  lesson: true,
  world: true,
  messages: true,
  copper: true,
  teacher: true,
} as const satisfies Record<string, boolean>

const { lesson: _lesson, copper, ...needSocket } = featureFlags

/** Lessons and coins alone need no connection to the game server. */
export const socketFeaturesOn = Object.values(needSocket).some(Boolean)
export const copperFeatureOn = copper
export const teacherFeatureOn = featureFlags.teacher
export const vipEvaluateEnabled = false
