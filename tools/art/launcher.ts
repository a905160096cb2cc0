import { logo } from './brand'
import { folder } from './picture'
import { piece } from './piece'

const drawn = (size: number) => ({ width: size, height: size, svg: `<g transform="scale(${size / 512})">${logo}</g>` })

/** The app's own pictures on phones, beside the projects that are compiled with them. */
export const launcher = [
  ...folder('../../android/app/src/main/res/mipmap-xxxhdpi', {}, [
    { name: 'ic_launcher', ...drawn(192) },
    // The phone cuts its own form out of the middle, and moves the piece over its ground.
    { name: 'ic_launcher_foreground', width: 432, height: 432, svg: piece(14, { x: 214, y: 206, radius: 116 }) },
  ]),
  ...folder('../../ios/App/App/Assets.xcassets/AppIcon.appiconset', { plain: true }, [{ name: 'AppIcon', ...drawn(1024) }]),
]
