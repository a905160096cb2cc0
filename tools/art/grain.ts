import { folder } from './picture'

/** Long level fibres, hardly seen: a seamless tile that lies over any wood colour. */
const fibres = `
  <filter id="fibres" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB">
    <feTurbulence type="fractalNoise" baseFrequency=".0079 .0938" numOctaves="3" seed="3" stitchTiles="stitch"/>
    <feColorMatrix values="0 0 0 0 .3  0 0 0 0 .13  0 0 0 0 .04  .1 0 0 0 -.028"/>
  </filter>
  <rect width="256" height="256" filter="url(#fibres)"/>`

export const grain = folder('wood', { ground: 'wood', density: 1 }, [{ name: 'grain', width: 256, height: 256, svg: fibres }])
