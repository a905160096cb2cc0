import { execFileSync } from 'node:child_process'
import { levelled, trimmed } from './samples'

interface Voice {
  /** A variant of the speech program's Mandarin. */
  variant: string
  /** Words a minute for the tips, which the board shows for one second only. */
  tipSpeed: number
}

export const voices: Record<'man' | 'woman', Voice> = {
  man: { variant: 'm3', tipSpeed: 170 },
  woman: { variant: 'f2', tipSpeed: 190 },
}

export const voiceRate = 24_000

// Takes the buzz and the hiss off the synthetic voice and puts it into a small room.
const softening = ['highpass', '150', 'equalizer', '3200', '1q', '-3', 'lowpass', '6000', 'reverb', '12', '60', '15', '100', '0', '-4', 'remix', '-']

export function speak(pinyin: string, { variant }: Voice, speed: number): Float32Array {
  const spoken = execFileSync('espeak-ng', ['-v', `cmn-latn-pinyin+${variant}`, '-s', `${speed}`, '--stdout', pinyin])
  const raw = execFileSync('sox', [
    '-D', '--ignore-length', '-t', 'wav', '-', '-t', 'f32', '-r', `${voiceRate}`, '-', 'gain', '-6', ...softening,
  ], { input: spoken, maxBuffer: 1 << 26 })
  return levelled(trimmed(new Float32Array(Uint8Array.from(raw).buffer), voiceRate), voiceRate)
}
