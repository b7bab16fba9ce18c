import { area } from '../http'
import { petAlbum } from './album'
import { petProfiles } from './pets'
import { virtualPets } from './virtual-pets'

export const pet = area().route('/', petProfiles).route('/', petAlbum).route('/', virtualPets)
