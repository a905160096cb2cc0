import type { Operations } from '../service'
import { apiOps } from '../wire/registry'
import { robotLayout } from './robot-layout'

export function practiceOperations(): Operations {
  return {
    api: apiOps({ 'mylesson/robotLayout': { who: 'any', run: () => robotLayout } }),
  }
}
