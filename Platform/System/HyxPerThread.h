#pragma once
#include <new>
#include <pthread.h>

// An object for each thread, made when the thread first asks for it. It is meant for static storage, and goes with its
// thread. Use it in place of a thread_local object that has a destructor: that one ends the process when there is no
// memory for it, and this one raises std::bad_alloc.
template <class T> class HyxPerThread {
public:
  HyxPerThread() {
    if (pthread_key_create(&_key, [](void* object) { delete static_cast<T*>(object); }) != 0) throw std::bad_alloc();
  }
  HyxPerThread(const HyxPerThread&) = delete;

  T& operator*() {
    if (void* const known = pthread_getspecific(_key)) return *static_cast<T*>(known);
    T* const made = new T;
    if (pthread_setspecific(_key, made) == 0) return *made;
    delete made;
    throw std::bad_alloc();
  }

private:
  pthread_key_t _key;
};
