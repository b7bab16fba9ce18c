import type { IpLocation } from '@/utils/user/ip-location'
import { defineStore } from 'pinia'

import { bus } from '@/phone'
import { writeStorage } from '@/utils/device/storage'
import type { PetProfile } from '@/utils/pet/profile'

/** The signed-in user as the backend sends it. The store keeps the record whole and needs none of its fields. */
export interface UserInfo {
  id?: number | string
  nickname?: string
  avatar?: string
  phone?: string
  is_verified?: boolean | number
  ip_location?: IpLocation | string | null
  level_info?: unknown
  background?: string
  intro?: string
  gender?: string
  birthday?: string
  is_vip?: boolean
  vip_status?: string
  vip_expire_time?: string | number
  vip_plan_label?: string
  vip_remaining_days?: number
  followers_count?: number
  following_count?: number
  [field: string]: unknown
}

interface AuthState {
  /** Of this run only; never written to storage. */
  token: string
  sessionMode: 'strict' | ''
  userInfo: UserInfo | null
  selectedPet: PetProfile | null
  petList: PetProfile[]
}

const signedOut = (): AuthState => ({ token: '', sessionMode: '', userInfo: null, selectedPet: null, petList: [] })

export const useAuthStore = defineStore('auth', {
  state: signedOut,

  persist: { pick: ['sessionMode', 'userInfo', 'selectedPet', 'petList'] },

  getters: {
    getUserInfo: state => state.userInfo,
    getToken: state => state.token,
    /** Empty for a guest. */
    userId: state => String(state.userInfo?.id ?? ''),
    isLoggedIn: state => state.token !== '',
    hasSelectedPet: state => state.selectedPet !== null,
    selectedPetId: state => state.selectedPet?.id || null,
  },

  actions: {
    setToken(token: string | null) {
      const before = this.token
      this.token = token ?? ''
      if (!this.token) return
      writeStorage('hasEverLoggedIn', true)
      if (!before) bus.emit('auth:logged-in')
    },

    setSessionMode(mode: string) {
      this.sessionMode = mode === 'strict' ? 'strict' : ''
    },

    setUserInfo(user: UserInfo | null) {
      this.userInfo = user
    },

    updateUserInfo(patch: Partial<UserInfo>) {
      if (this.userInfo) this.userInfo = { ...this.userInfo, ...patch }
    },

    clearAuthState({ emitEvents = true } = {}) {
      const wasSignedIn = this.token !== ''
      this.$reset()
      if (emitEvents && wasSignedIn) bus.emit('auth:logged-out')
    },

    logout(options?: { emitEvents?: boolean }) {
      this.clearAuthState(options)
    },

    setSelectedPet(pet: PetProfile | null) {
      this.selectedPet = pet
    },

    setPetList(pets: PetProfile[]) {
      this.petList = pets
    },

    clearSelectedPet() {
      this.selectedPet = null
    },

    updatePetInList(id: PetProfile['id'], patch: Partial<PetProfile>) {
      if (!this.petList.some(pet => pet.id === id)) return
      this.petList = this.petList.map(pet => (pet.id === id ? { ...pet, ...patch } : pet))
      if (this.selectedPet?.id === id) this.selectedPet = { ...this.selectedPet, ...patch }
    },

    removePetFromList(id: PetProfile['id']) {
      this.petList = this.petList.filter(pet => pet.id !== id)
      if (this.selectedPet?.id === id) this.clearSelectedPet()
    },
  },
})
