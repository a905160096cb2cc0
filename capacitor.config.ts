import type { CapacitorConfig } from '@capacitor/cli'

/** An encrypted page gets neither sockets nor pictures from a service that isn't. */
const isPlain = process.env.VITE_SERVICE?.startsWith('http:') ?? false

const config: CapacitorConfig = {
  appId: 'example.xiangqi',
  appName: 'Zanqo象棋',
  webDir: 'dist-phone',
  backgroundColor: '#ffffff',
  server: { errorPath: 'outdated.html', ...(isPlain && { androidScheme: 'http', cleartext: true }) },
  android: { minWebViewVersion: 105 },
  // Pages scroll by themselves, and end above the keyboard.
  ios: { scrollEnabled: false },
  plugins: {
    Keyboard: { resize: 'none' },
    StatusBar: { style: 'LIGHT', backgroundColor: '#ffffff' },
  },
}

export default config
