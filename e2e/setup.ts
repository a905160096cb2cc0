import { afterAll } from 'vitest'
import { closeAll } from './app'

afterAll(closeAll)
