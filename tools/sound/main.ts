import { execFileSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import path from 'node:path'
import { knock, pieceLifted, pieceSetDown } from './knock'
import { mixed } from './samples'
import { counts, phrases, tips } from './texts'
import { speak, voiceRate, voices } from './voice'

const folder = path.resolve(import.meta.dirname, '../../public/static/velk-audio')
const countSpeed = 135
const phraseSpeed = 160

function write(name: string, samples: Float32Array, rate: number): void {
  const file = path.join(folder, `${name}.mp3`)
  mkdirSync(path.dirname(file), { recursive: true })
  // A variable bit rate brings the header by which players skip the silence that the format puts in front.
  execFileSync('sox', ['-D', '-t', 'f32', '-r', `${rate}`, '-c', '1', '-', '-C', '-6.2', file], {
    input: new Uint8Array(samples.buffer),
  })
}

// A player that doesn't skip it hears half of that silence at the higher rate.
write('select', knock(pieceLifted, 44_100), 44_100)
write('drop', knock(pieceSetDown, 44_100), 44_100)

for (const [name, voice] of Object.entries(voices)) {
  for (const [tip, pinyin] of Object.entries(tips)) {
    const spoken = speak(pinyin, voice, voice.tipSpeed)
    const captures = tip === 'gameEat'
    write(`chess_${name}/${tip}`, captures ? mixed(knock(pieceSetDown, voiceRate), spoken, 0.09, voiceRate) : spoken, voiceRate)
  }
  counts.forEach((pinyin, i) => write(`count_${name}/${i + 1}`, speak(pinyin, voice, countSpeed), voiceRate))
  for (const [phrase, pinyin] of Object.entries(phrases)) {
    write(`message_${name}/${phrase}`, speak(pinyin, voice, phraseSpeed), voiceRate)
  }
}
