import type { Scaling } from './sharp-art'

// Browsers scale a picture on the thread that asks for it.

async function scale({ address, size }: Scaling): Promise<ImageBitmap> {
  const reply = await fetch(address)
  return createImageBitmap(await reply.blob(), size)
}

addEventListener('message', ({ data }: MessageEvent<Scaling>) => {
  scale(data).then((picture) => postMessage(picture, { transfer: [picture] }), () => postMessage(null))
})
