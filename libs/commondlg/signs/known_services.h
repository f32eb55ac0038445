// The sign services that this computer knows, and their signs, for lists in which a person chooses one:
//
//     ServiceSearch m_search{[this] { Fill(m_search.Found()); }};
//     m_search.Start();
//
// All services are asked at once, in the background: one that hangs keeps none of the others out of the list.
#pragma once

#include <QObject>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// By name, as they are configured here; "Local", that of this computer, comes first. With a phone-book entry those that
// are reached by dialling it.
std::vector<std::string> ConfiguredServices(std::string_view phoneEntry = {});

struct ServiceSigns {
    std::string service;
    bool isKnown = false;                                // whether it has answered, or is known to be away
    std::optional<std::vector<std::string>> signs = {};  // none when it is away
};

struct KnownServices {
    std::vector<ServiceSigns> local;
    std::vector<ServiceSigns> remote;  // reached by dialling, just now
};

class ServiceSearch {
public:
    explicit ServiceSearch(std::function<void()> changed) : m_changed(std::move(changed)) {}

    // Anew. The names of the local services are known at once, everything else is told when it comes.
    void Start();
    bool IsOver() const;

    const KnownServices& Found() const { return m_found; }

private:
    void Ask(std::vector<ServiceSigns> KnownServices::*list, std::vector<std::string> names);

    const std::function<void()> m_changed;
    KnownServices m_found;
    QObject m_asker;
};
