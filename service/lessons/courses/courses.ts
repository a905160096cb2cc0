import { basicMates } from './basic-mates'
import type { CourseSource, SeriesSource } from './source'

export const courses: readonly CourseSource[] = [basicMates]

export const seriesList: readonly SeriesSource[] = []
