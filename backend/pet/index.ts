import { area } from '../http'
import { petAlbum } from './album'
import { petCarers } from './carers'
import { petProfiles } from './pets'
import { virtualPets } from './virtual-pets'

export const pet = area().route('/', petProfiles).route('/', petCarers).route('/', petAlbum).route('/', virtualPets)
