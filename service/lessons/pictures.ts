/** Where the pictures of courses lie below the service's address; they are drawn when somebody asks for them. */
export const pictures = {
  lesson: (id: number) => `/media/gen/lesson/${id}.png`,
  series: (id: number) => `/media/gen/series/${id}.png`,
  teacher: (id: number) => `/media/gen/teacher/${id}.png`,
  /** 0 stands for all categories. */
  category: (id: number) => `/media/gen/category/${id}.png`,
  banner: (lesson: number) => `/media/gen/banner/${lesson}.png`,
}
export type PictureKind = keyof typeof pictures
