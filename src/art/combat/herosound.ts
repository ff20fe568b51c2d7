import type { Camera, Vector3 } from 'three';
import { touch } from '../../settings/gfx';
import { isOn } from '../../settings/switches';
import type { SoundSink } from '../effects/types';
import type { SFXPlayer } from '../sound/made/player';
import { getSoundContext } from '../sound/output';
import { LOCAL_SOUNDS, loadVoiceBanks, recordedSounds } from '../sound/samples';
import { getVolume, isMuted } from '../sound/volume';
import type { EffectModule } from './module';
import { CLASS_VOICE, PRELOAD_SOUNDS } from './tables';

/** The ears of hero effects: made sounds, and recorded shouts in their place where a voice has them. */

const LOUD = 0.7;
const ANYBODY = 'insan';
/** A slice of work between two frames where no second thread can be had. */
const SLICE_MS = 3;

export class HeroSounds {
  private voices: ReadonlyMap<string, AudioBuffer[]> = new Map();
  private readonly sinks = new Map<string, SoundSink>();

  private constructor(private readonly player: SFXPlayer) {}

  /** Null until the player has touched the page and it may sound. */
  static open({ SFXPlayer }: EffectModule, unit: number): HeroSounds | null {
    const context = getSoundContext();
    if (!context) return null;
    const player = new SFXPlayer({
      context,
      lite: touch,
      maxVoices: touch ? 16 : 28,
      volume: 0,
      refDistance: 8 * unit,
      maxDistance: 45 * unit,
      panWidth: 18 * unit,
    });
    const sounds = new HeroSounds(player);
    void player.preload(PRELOAD_SOUNDS, { budgetMs: SLICE_MS });
    void recordedSounds().then((ids) => player.loadWavs(LOCAL_SOUNDS, ids));
    void loadVoiceBanks(context).then((voices) => {
      sounds.voices = voices;
    });
    return sounds;
  }

  update(camera: Camera, target: Vector3 | undefined, silent: boolean): void {
    const { player } = this;
    // A stopped clock would keep everything and play it at once when the sound comes back.
    const stopped = player.ctx.state !== 'running';
    const muted = silent || stopped || !isOn('sksfx') || isMuted() || document.hidden;
    if (muted !== player.muted) {
      player.muted = muted;
      if (muted) player.stopAll();
    }
    const volume = (LOUD * getVolume()) / 100;
    if (player.volume !== volume) player.volume = volume;
    if (target) player.setListenerFromCamera(camera, target);
  }

  get muted(): boolean {
    return this.player.muted;
  }

  /** Plays for a hero of some class, in his voice; nobody while all is silent. */
  of(cls: string): SoundSink | undefined {
    if (this.player.muted) return undefined;
    const race = CLASS_VOICE[cls] ?? ANYBODY;
    let sink = this.sinks.get(race);
    if (!sink) {
      sink = { play: (name, options) => this.speak(race, name, options) };
      this.sinks.set(race, sink);
    }
    return sink;
  }

  private speak(race: string, name: string, options: Parameters<SoundSink['play']>[1]): void {
    const { player, voices } = this;
    const takes = voices.get(`${race}.${name}`) ?? voices.get(`${ANYBODY}.${name}`);
    if (!takes?.length) {
      player.play(name, options);
      return;
    }
    const made = player.buffers.get(name);
    player.buffers.set(name, takes);
    player.play(name, options);
    if (made) player.buffers.set(name, made);
    else player.buffers.delete(name);
  }

  dispose(): void {
    this.player.stopAll();
    this.player.compressor.disconnect();
  }
}
