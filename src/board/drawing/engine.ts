// The parts of the drawing engine that the board needs, built into a file of its own.
export { SceneCanvas } from 'konva/lib/Canvas'
export { Group } from 'konva/lib/Group'
export { Layer } from 'konva/lib/Layer'
export { Shape } from 'konva/lib/Shape'
export { Stage } from 'konva/lib/Stage'
export { Tween } from 'konva/lib/Tween'
export { Image } from 'konva/lib/shapes/Image'
