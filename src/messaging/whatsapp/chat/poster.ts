/**
 * Picks a still for a video by playing it into an off-screen video element and canvas. The element
 * is stepped through whole seconds, and each frame's mean saturation decides whether to stop
 * there. Each step creates its event promise before the action that fires the event, and an error
 * event rejects the wait, so a failure reaches the caller.
 */
const eventOf = (video: HTMLVideoElement, event: string) =>
  new Promise<void>((resolve, reject) => {
    video.addEventListener(event, () => resolve(), { once: true })
    video.addEventListener('error', () => reject(new Error('the video could not be read')), { once: true })
  })

/** The mean saturation of a picture, in percent. */
function saturationOf(pixels: Uint8ClampedArray) {
  let sum = 0
  for (let at = 0; at < pixels.length; at += 4) {
    const [red, green, blue] = [pixels[at] / 255, pixels[at + 1] / 255, pixels[at + 2] / 255]
    const [highest, lowest] = [Math.max(red, green, blue), Math.min(red, green, blue)]
    const span = highest - lowest
    // HSL saturation: (200, 100, 100) gives 0.392 / 0.824, so 48. Grey pixels add nothing; for
    // black and white the divisor would be 0.
    if (span) sum += Math.round((span / (1 - Math.abs(highest + lowest - 1))) * 100)
  }
  return pixels.length ? sum / (pixels.length / 4) : 0
}

/** A still picture for a video: the first full second that is colourful enough, or else the beginning. */
export async function getBestPoster(address: string, threshold: number): Promise<string | undefined> {
  // Without crossOrigin, a video from another origin would taint the canvas, and reading its
  // pixels would throw.
  const video = Object.assign(document.createElement('video'), {
    crossOrigin: 'anonymous',
    preload: 'auto',
    muted: true,
  })
  const loaded = eventOf(video, 'loadeddata')
  video.src = address
  await loaded
  const canvas = Object.assign(document.createElement('canvas'), { width: video.videoWidth, height: video.videoHeight })
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  // A stream has an infinite duration; then only second 0 is tried.
  const end = Number.isFinite(video.duration) ? video.duration : 0
  let first: string | undefined
  for (let second = 0; second <= end; second++) {
    const seeked = eventOf(video, 'seeked')
    video.currentTime = second
    await seeked
    context.drawImage(video, 0, 0)
    const { data } = context.getImageData(0, 0, canvas.width, canvas.height)
    if (saturationOf(data) >= threshold) return canvas.toDataURL('image/jpeg')
    first ??= canvas.toDataURL('image/jpeg')
  }
  return first
}
