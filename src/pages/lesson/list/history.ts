/*
 * Binds the shared search history to the lesson search's own name.
 */
import { useSearchHistory } from '@/utils/kept/search-history'

export const useLessonSearches = () => useSearchHistory('lessonSearchHistory', 20)
