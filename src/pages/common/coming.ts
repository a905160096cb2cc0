import { defineComponent, h } from 'vue'
import ComingScreen from './ComingScreen.vue'

/** Stands in for a page whose own screen isn't built yet. */
export function comingPage(title: string, look: 'wooden' | 'light') {
  return defineComponent({ name: 'ComingPage', render: () => h(ComingScreen, { title, look }) })
}
