// The grouping database, as the threads of the service share it.
#pragma once

#include <functional>
#include <mutex>
#include <utility>

#include "libs/datafile/group_database.h"
#include "platform/time/lock.h"

namespace groupservice {

class GroupingDatabase {
public:
    // What a member of CLxFileGroup, or a function that takes one, tells. `otherwise` where others have it for longer
    // than a second.
    template <class Result, class Question, class... Arguments>
    Result Ask(Result otherwise, const Question& question, Arguments&&... arguments) {
        constexpr int kPatience = 1000;  // milliseconds
        if (!m_lock.LockFor(kPatience)) return otherwise;
        const std::unique_lock guard(m_lock, std::adopt_lock);
        return std::invoke(question, m_database, std::forward<Arguments>(arguments)...);
    }

private:
    platform::Lock m_lock;
    CLxFileGroup m_database;
};

}  // namespace groupservice
